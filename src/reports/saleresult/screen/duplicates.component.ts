/*
 * Lists stored reports behind a button that folds them in and out, with a delete button on each.
 * Nothing is deleted or confirmed here: a tap only emits, and the parent has to act and pass in
 * the new entries. For a period there are also icons telling whether an entry has an addedDate,
 * and a button to remove all.
 */
import { ChangeDetectionStrategy, Component, input, model, output } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { ListedReport } from '../rules/period';
import { DollarsPipe } from './dollars.pipe';

/** The stored daily reports behind a day or a period, so that surplus ones can be deleted. */
@Component({
  selector: 'app-duplicates',
  imports: [UiModule, DollarsPipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-card' },
  template: `
    <ion-button size="small" color="light" (click)="isOpen.set(!isOpen())">
      {{ isDay() ? 'Duplicated Report Check' : 'Duplicated Reports Check' }} {{ isDeveloper() ? '(dev)' : '(beta)' }}
      <ion-icon slot="end" aria-hidden="true" name="caret-down" />
    </ion-button>
    @if (isOpen()) {
      @for (entry of entries(); track entry.id) {
        <ion-item>
          @if (!isDay()) {
            <ion-icon slot="start" [name]="entry.addedDate ? 'checkmark-circle' : 'ellipse-outline'" />
          }
          <ion-label class="ion-text-wrap">{{ entry.dateStr | date: 'E d MMM y h:mm a zzz' }}</ion-label>
          @if (entry.total != null) {
            <span slot="end" class="sv-money">{{ entry.total | dollars }}</span>
          }
          <ion-button slot="end" fill="clear" color="dark" aria-label="Delete" (click)="deleted.emit(entry)">
            <ion-icon slot="icon-only" name="trash" />
          </ion-button>
        </ion-item>
      }
      @if (!isDay()) {
        <ion-button expand="block" color="red" (click)="allDeleted.emit()">Remove All</ion-button>
      }
    }
  `,
})
export class DuplicatesComponent {
  /**
   * The ids must be unique, since the list tracks its rows by them. A total of 0 is shown; only
   * null or undefined leaves it out.
   */
  readonly entries = input.required<ListedReport[]>();
  readonly isDay = input.required<boolean>();
  readonly isDeveloper = input.required<boolean>();
  /**
   * A model, so the parent holds the value and is told of each tap. The list can thus stay open
   * while the entries are replaced.
   */
  readonly isOpen = model.required<boolean>();
  readonly deleted = output<ListedReport>();
  /**
   * Carries no entries, so what "all" covers is for the parent to decide.
   */
  readonly allDeleted = output();
}

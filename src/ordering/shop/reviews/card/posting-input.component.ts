import { type AfterViewInit, Component, type ElementRef, input, output, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { close, send } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ close, send });

/** One line to write a review or a reply in. What is typed stays here until it is stored. */
@Component({
  selector: 'app-posting-input',
  imports: [IonButton, IonIcon, IonSpinner],
  template: `
    <input
      #field
      enterkeyhint="send"
      [attr.aria-label]="label()"
      [placeholder]="label()"
      [value]="text()"
      [disabled]="busy()"
      (keydown)="pressed($event)"
    />
    @if (editing()) {
      <ion-button color="light" aria-label="Cancel" [disabled]="busy()" (click)="cancelled.emit()"
        ><ion-icon slot="icon-only" aria-hidden="true" name="close"
      /></ion-button>
    }
    <ion-button color="dark" aria-label="Save" [disabled]="busy()" (click)="submitted.emit(field.value)">
      @if (busy()) {
        <ion-spinner slot="icon-only" aria-label="Loading" />
      } @else {
        <ion-icon slot="icon-only" aria-hidden="true" name="send" />
      }
    </ion-button>
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--sv-8);
    }
    input {
      flex: 1;
      min-width: 0;
      padding: 0 var(--sv-12);
      border: 1.5px solid var(--sv-edge);
      border-radius: var(--sv-r);
      background: var(--sv-surface);
    }
  `,
})
export class PostingInputComponent implements AfterViewInit {
  readonly label = input.required<string>();
  readonly text = input.required<string>();
  /** It was opened to change a text that exists: it takes the cursor, and can be left again. */
  readonly editing = input(false);
  readonly busy = input(false);
  readonly submitted = output<string>();
  readonly cancelled = output();

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  /** The Enter that ends a composed syllable is not meant for the form. */
  protected pressed({ key, isComposing }: KeyboardEvent) {
    if (key === 'Enter' && !isComposing) this.submitted.emit(this.field().nativeElement.value);
  }

  ngAfterViewInit() {
    if (this.editing()) this.field().nativeElement.focus();
  }
}

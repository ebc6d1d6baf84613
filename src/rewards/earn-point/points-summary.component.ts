/*
 * Asks whether to earn the points, then fades to the result once the parent sets confirmed. The
 * balance from before is kept at the start, so that old and new can stand side by side when
 * loyaltyData changes. rendered tells the parent when the result is up, which is what its
 * countdown waits for.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject, input, type OnChanges, type OnInit, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonText } from '@ionic/angular/ion-text';
import { Held } from '#platform';
import type { MemberBalance } from '#records';

const FADE_MS = 600;

/** The member's points before an earning, and after it. */
@Component({
  selector: 'app-points-summary',
  imports: [IonIcon, IonText],
  template: `
    <header>
      @if (isCompleted()) {
        <div class="completed" role="status">
          <ion-icon name="checkmark-circle" color="success" aria-hidden="true" />
          <h2>Completed</h2>
        </div>
      } @else {
        <div [class.fading]="confirmed()">
          <ion-icon name="information-circle" color="primary" aria-hidden="true" />
          <h2>Check points</h2>
          <p>
            Would you like to proceed<br />with earning <ion-text color="pointorange">{{ earningPoint() }}</ion-text> points?
          </p>
        </div>
      }
    </header>
    <dl class="sv-sums">
      <dt>Total Usable Points</dt>
      <dd>{{ getPointText() }}P</dd>
      <dt>You are spending</dt>
      <dd>{{ pointSpent() }}P</dd>
      <dt class="total" [class.shown]="isCompleted()">Your New Balance</dt>
      <dd class="total" [class.shown]="isCompleted()">{{ balance }}P</dd>
    </dl>
  `,
  styleUrl: './points-summary.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PointsSummaryComponent implements OnInit, OnChanges {
  readonly earningPoint = input.required<number>();
  readonly loyaltyData = input.required<MemberBalance>();
  readonly pointSpent = input(0);
  readonly confirmed = input(false);
  /** False while the question gives way to the result. */
  readonly rendered = output<boolean>();

  protected readonly isCompleted = signal(false);
  /**
   * Taken once in ngOnInit and not updated, because loyaltyData holds the new balance after the
   * earning.
   */
  private previousBalance = 0;
  private readonly held = new Held(inject(DestroyRef));

  protected get balance() {
    return this.loyaltyData().totalUsablePoints ?? 0;
  }

  ngOnInit() {
    // A negative balance is kept as 0.
    this.previousBalance = Math.max(this.balance, 0);
    this.rendered.emit(true);
  }

  /**
   * Runs after each change of an input, so isCompleted keeps a later change from replaying the
   * fade.
   */
  ngOnChanges() {
    if (this.confirmed() && !this.isCompleted()) this.startAnimation();
  }

  getPointText() {
    return this.balance < this.earningPoint() ? 0 : this.previousBalance;
  }

  private startAnimation() {
    this.rendered.emit(false);
    // Waits out the fade before swapping the header. With 120 points and 45 earned, "Your New
    // Balance" then stands out with 165P.
    this.held.after('fade', FADE_MS, () => {
      this.isCompleted.set(true);
      this.rendered.emit(true);
    });
  }
}

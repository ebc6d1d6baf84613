/*
 * Shows the expense book under a segment whose `tab` value decides which of two views exists.
 * Switching destroys one view and creates the other, so neither keeps its own state while hidden.
 * Leaving the page closes the daily view's form.
 */
import { Component, DestroyRef, inject, ViewChild } from '@angular/core';
import { Held } from '#platform';
import { UiModule } from '#ui/controls';
import { homeWithoutShop } from '../shop-needed';
import { DailyComponent } from './daily/daily.component';
import { WeeklyComponent } from './weekly/weekly.component';

/** The shop's expense book: one day's expenses, or a week's sums. */
@Component({
  selector: 'app-expense-manage',
  imports: [UiModule, DailyComponent, WeeklyComponent],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button color="dark" text="" defaultHref="/home" /></ion-buttons>
        <ion-title>Expense</ion-title>
      </ion-toolbar>
      <ion-toolbar>
        <ion-segment [(ngModel)]="tab">
          <ion-segment-button value="daily">Daily Expense</ion-segment-button>
          <ion-segment-button value="weekly">Weekly</ion-segment-button>
          <ion-segment-button value="monthly" disabled>Monthly</ion-segment-button>
        </ion-segment>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      @if (tab === 'daily') {
        <app-daily />
      } @else {
        <app-weekly />
      }
    </ion-content>
  `,
  styles: `
    ion-segment {
      width: min(100%, 30rem);
    }
  `,
})
export class ExpenseManagePage {
  @ViewChild(DailyComponent) private daily?: DailyComponent;
  tab: 'daily' | 'weekly' = 'daily';
  private readonly held = new Held(inject(DestroyRef));

  constructor() {
    homeWithoutShop(this.held);
  }

  ionViewWillLeave() {
    // Ionic can keep a page in its stack after it is left, so destruction alone would not close
    // the form.
    this.daily?.closeForm();
  }
}

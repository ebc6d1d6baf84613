/*
 * Shows seven days of expense sums and moves that window by a week, by a chosen start day or when
 * a new day begins. Each move goes through `setStartDate`, which works out the days and subscribes
 * to the sums for them. `today` and `start` together tell whether the shown week is the current
 * one.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { Held } from '#platform';
import { addDays, sumOf, weekStart } from '#records';
import { askOnce, Messages } from '#ui';
import { RunningDay } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import { DateBarComponent } from '../../date-bar.component';
import { sevenDaysFrom } from '../../days';
import type { ByWeekday, WeeklyExpenseSums } from '../../expense-sums';
import { ExpenseService } from '../../expense.service';

/** A week's expenses, summed by how they were paid and by day. */
@Component({
  selector: 'app-weekly',
  imports: [UiModule, DateBarComponent],
  templateUrl: './weekly.component.html',
  styleUrl: './weekly.component.scss',
})
export class WeeklyComponent implements OnInit {
  private readonly expenseService = inject(ExpenseService);
  private readonly messages = inject(Messages);
  private readonly runningDay = inject(RunningDay);

  today = new Date();
  /** 0 is Sunday. */
  startDay = 1;
  start = this.today;
  days: Date[] = [];
  /** Their weekday numbers. */
  daysIdx: number[] = [];
  isLoading = true;
  sums?: WeeklyExpenseSums;

  readonly kitchenRows = ['B/T', 'Cash', 'CHQ', 'UNPAID', 'Total'];
  private readonly held = new Held(inject(DestroyRef));

  /**
   * The last day shown, which still belongs to the week. The query ends at `start` plus seven
   * days, which lies outside it.
   */
  get end() {
    return this.days[6];
  }

  get isThisWeek() {
    return this.start <= this.today && this.today < addDays(this.start, 7);
  }

  ngOnInit() {
    // The week is set before the clock is followed, because `dayBegan` compares the new day with
    // it.
    this.setStartDate(this.today);
    this.held.open('today', () => this.runningDay.follow(0, ({ start }) => this.dayBegan(start)));
  }

  /** Shows the week that holds this date. */
  setStartDate(date: Date) {
    this.start = weekStart(date, this.startDay);
    this.days = sevenDaysFrom(this.start);
    this.daysIdx = this.days.map(day => day.getDay());
    this.isLoading = true;
    this.held.open('sums', () =>
      this.expenseService.getWeekly(this.start, addDays(this.start, 7)).subscribe(sums => {
        // The earlier sums stay in place until these arrive; until then only `isLoading` tells
        // that they belong to another week.
        this.sums = sums;
        this.isLoading = false;
      }),
    );
  }

  /** Whoever looks at this week goes on with the next one. */
  private dayBegan(today: Date) {
    // Must be read before `today` changes, since the getter compares against it. A user who has
    // browsed to another week is not moved.
    const wasThisWeek = this.isThisWeek;
    this.today = today;
    if (wasThisWeek && !this.isThisWeek) this.setStartDate(today);
  }

  lastWeek() {
    this.setStartDate(addDays(this.start, -7));
  }

  nextWeek() {
    this.setStartDate(addDays(this.start, 7));
  }

  async selectStartDay() {
    // Sorted by weekday number, so the choices run from Sunday to Saturday whatever day the week
    // starts on.
    const buttons = this.days.map(day => ({ text: dateText(day, 'EEEE'), value: day.getDay() })).sort((a, b) => a.value - b.value);
    const chosen = await askOnce(this.held, 'start day', () =>
      this.messages.sheet({ header: 'Select Start Day', cssClass: 'servoraTheme', buttons }),
    );
    // Compared with undefined because Sunday is 0, which a plain truth test would drop.
    if (chosen !== undefined) this.setStartDay(chosen);
  }

  /** The week moves back by three days at most, else forward. */
  setStartDay(weekday: number) {
    const days = weekday - this.startDay;
    if (!days) return;
    // Set before the move, because `setStartDate` aligns the date it gets to `startDay`.
    this.startDay = weekday;
    // From Monday (1) to Friday (5) is 4 days forward. Back from Friday to Monday is -4, which
    // becomes 3 forward.
    this.setStartDate(addDays(this.start, days < -3 ? days + 7 : days));
  }

  getTotal(amounts?: ByWeekday) {
    return sumOf(amounts, amount => amount);
  }
}

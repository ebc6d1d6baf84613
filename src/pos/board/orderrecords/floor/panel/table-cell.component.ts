/*
 * Works out how one cell looks from the cell itself, the look shared by all cells and whether it
 * is selected. Label, classes and badges are computed signals, so they follow only the inputs they
 * read, while the hourglass and the time text also depend on the current moment. A cell must be
 * replaced and not changed in place, or nothing here is worked out again.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { isSameTable, tableLabel } from '#records';
import { isBrick, isPseudoCell, isTable } from '#records/layout';
import { useIcons } from '#ui';
import { LiveTextDirective, ticking } from '#ui/clock';
import * as floorIcons from '../icons';
import type { FloorCell } from '../rules/live-cells';
import { displayTableTime, displayTimerTime, getRemainingTime, timeDiffTableTimer } from '../rules/time-texts';
import type { FloorLook } from './floor-look';

useIcons(floorIcons);

/** A table, a brick or an order type on the floor plan. */
@Component({
  selector: 'app-table-cell',
  imports: [IonIcon, IonSpinner, LiveTextDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.data-table]': 'cell().tblno' },
  templateUrl: './table-cell.component.html',
  styleUrl: './table-cell.component.scss',
})
export class TableCellComponent {
  readonly cell = input.required<FloorCell>();
  readonly look = input.required<FloorLook>();
  readonly isSelected = input(false);
  readonly tapped = output();
  readonly edited = output();

  protected readonly isBrick = computed(() => isBrick(this.cell()));
  protected readonly isTable = computed(() => isTable(this.cell()));
  protected readonly label = computed(() => tableLabel(this.cell(), this.isBrick() ? 'Brick ' : 'Table '));

  protected readonly classes = computed(() => {
    const cell = this.cell();
    // A table without orders still counts as used if it has a timer, a number of guests or a
    // buffet.
    const isUsed = !!(cell.state || cell.timervalue || cell.pax || cell.flexgroupcat);
    // Exactly one of the three col classes is on, and selection wins over use. The value "outline"
    // in payrequire gives the box, true gives the bar, and false neither.
    return {
      colSelected: this.isSelected(),
      colWhite: !this.isSelected() && isUsed,
      colGray: !this.isSelected() && !isUsed,
      roundtable: cell.type === 'circ',
      diamondtable: cell.type === 'diamond',
      brick: this.isBrick(),
      brickCirc: this.isBrick() && (cell.brickType === 'circ' || cell.type !== 'brick'),
      filterBtn: isPseudoCell(cell) || !isSameTable(cell.name, cell.tblno),
      payRequireBox: cell.payrequire === 'outline',
      payRequireBar: cell.payrequire === true,
      mergedInto: !!cell.mergeTableNo,
    };
  });

  protected readonly badges = computed(() => {
    const { neworder, ongoing, ready } = this.cell();
    const badges = [
      { state: 'state1', icon: 'notifications', word: 'New', count: neworder },
      { state: 'state2', icon: 'flame', word: 'Preparing', count: ongoing },
      { state: 'state3', icon: 'bag-check', word: 'Ready', count: ready },
    ];
    // Zero counts drop out: 2 new, 0 preparing and 1 ready leave the badges New and Ready.
    return badges.filter(badge => badge.count);
  });

  protected readonly showsCount = computed(() => this.cell().disableCheckout || isPseudoCell(this.cell()));

  protected readonly hourglass = ticking(now => {
    const share = timeDiffTableTimer(this.cell(), now);
    // Compared with undefined because a share of 0 is a timer that has just begun, which still
    // gets its hourglass.
    if (share === undefined || !this.look().showsTimer) return '';
    if (share >= 100) return 'shake_ring';
    // With a trigger of 10, a timer with 18 minutes left stands still and one with 9 left blinks.
    return getRemainingTime(this.cell(), now).diffnum < this.look().blinkTrigger ? 'small blink' : 'small';
  });

  protected readonly time = (now: Date) => (this.cell().timerstart ? displayTimerTime : displayTableTime)(this.cell(), now);
}

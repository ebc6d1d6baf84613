import { inject, Injector } from '@angular/core';
import type { Docket } from '#pos/orders';
import { isPseudoCell } from '#records/layout';
import { Messages, Presenter, whileShown } from '#ui';
import { BoardPart } from '../board-part';
import type { Floor } from '../floor/floor';
import type { FloorCell } from '../floor/rules/live-cells';
import type { SplitView } from '../floor/split-view';
import type { DocketCards } from '../list/docket-cards';
import type { ListChoice } from '../list/list-choice';

/** The board waits for the table that a move or a merge goes to: the next one that staff tap. */
export class TargetChoice extends BoardPart {
  private readonly injector = inject(Injector);

  /** What the table is chosen for; null while the board waits for none. */
  selectmode: 'move' | 'merge' | null = null;
  /** The table that is moved or merged; null while a single docket is moved. */
  sourceTable: number | null = null;
  /** The dockets that wait for their new table, as they were when staff chose them. */
  selecteditemArr: Docket[] = [];
  private chosen?: (cell: FloorCell) => unknown;

  constructor(
    private readonly split: SplitView,
    private readonly list: ListChoice,
    private readonly cards: DocketCards,
    private readonly floor: Floor,
  ) {
    super();
  }

  /** `chosen` hears of every table that is tapped until `clearSelectMode`, so staff can try another after a refusal. */
  askForTarget(prompt: string, chosen: (cell: FloorCell) => unknown) {
    this.chosen = chosen;
    this.floor.leaveEditMode();
    this.cards.closeMorePanels();
    if (!this.split.isSplit) this.screen.content?.nativeElement.scrollTo({ top: 0, behavior: 'smooth' });
    // Its button is the only way out of the mode, so no other toast may take its place.
    const ownMessages = new Messages(this.injector.get(Presenter));
    const toast = ownMessages.toast(prompt, { position: 'top', color: 'danger', duration: 0, button: 'Cancel' });
    void whileShown(this.screen.heldInView, 'target prompt', toast).closed.then(isCancelled => isCancelled && this.clearSelectMode());
  }

  choose(cell: FloorCell) {
    if (!isPseudoCell(cell)) this.chosen?.(cell);
  }

  clearSelectMode() {
    if (this.list.filterType) this.list.clearSelected();
    this.selectmode = this.cards.selecteditem = this.sourceTable = null;
    this.selecteditemArr = [];
    this.cards.closeMorePanels();
    this.screen.heldInView.release('target prompt');
  }
}

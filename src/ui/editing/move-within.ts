/** Moves one element of a list to another place in it. */
export function moveWithin(list: unknown[], from: number, to: number) {
  list.splice(to, 0, ...list.splice(from, 1));
}

/** The end of a drag in an `ion-reorder-group`. */
export interface Dragged {
  detail: { from: number; to: number; complete(moveRows: false): unknown };
}

/** The rows follow the list when the screen is drawn again; the control must not move them as well. */
export function followDrag(list: unknown[], { detail }: Dragged) {
  moveWithin(list, detail.from, detail.to);
  detail.complete(false);
}

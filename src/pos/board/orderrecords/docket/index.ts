// The parts of a docket card, for other screens that list dockets.
export type { CardAction } from '../list/card-actions';
export { ListEndDirective, PackedDirective } from '../list/layout.directives';
export { CardPart } from './card-part';
export { type CardSetting, offersRefund } from './card-rules';
export { DocketLinesComponent } from './docket-lines.component';
export { DocketTotalComponent } from './docket-total.component';

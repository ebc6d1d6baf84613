import { type Denomination, inCents, roundToCent, sumOf } from '#records';

const FACE_VALUES = [100, 50, 20, 10, 5, 2, 1, 0.5, 0.2, 0.1, 0.05];

/** Cash as it is counted: by notes and coins, and the rest in dollars. */
export interface CashCount {
  pieces: Denomination[];
  other: number | null;
}

/** A count to type into. It shares nothing with what is stored, and has every note and coin. */
export const countOf = (stored?: Denomination[] | '' | null, other?: number | '' | null): CashCount => ({
  pieces: FACE_VALUES.map(label => ({ label, count: (stored || []).find(piece => piece.label === label)?.count ?? null })),
  other: other || null,
});

export const worthOf = ({ label, count }: Denomination) => roundToCent(label * (count ?? 0));

export const totalOf = ({ pieces, other }: CashCount) => roundToCent(sumOf(pieces, worthOf) + (other ?? 0));

/** "$5", "50¢" */
export const captionOf = ({ label }: Denomination, cent = '¢') => (label >= 1 ? `$${label}` : `${inCents(label)}${cent}`);

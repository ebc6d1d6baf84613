/*
 * Turns `tenderTypes` into a list in the order of its keys, each entry with its key as `type`.
 */
import { card, cash, gift, globe, ticket } from 'ionicons/icons';
import type { TenderType } from '#records';
import { tenderTypes } from '#records/bills';
import { useIcons } from '#ui';

// An icon that `tenderTypes` names and this object lacks does not compile.
useIcons({ card, cash, gift, globe, ticket } satisfies Record<(typeof tenderTypes)[TenderType]['icon'], string>);

export const payTypes = (Object.keys(tenderTypes) as TenderType[]).map(type => ({ type, ...tenderTypes[type] }));

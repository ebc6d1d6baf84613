import type { ReportShop } from '../../store';
import type { Report } from '../report';

const counted = (count: number, one: string, several: string) => (count === 1 ? `1 ${one}` : `${count} ${several}`);

/** What is wrong with the figures. Whoever reads them has to know, on the screen, on paper and in the mail. */
export function remarksOf({ figures: { leftOut, otherHours }, missingDays }: Report, { offsetTime }: ReportShop): string[] {
  const remedy = offsetTime ? " A device in the shop's time zone fills them in." : '';
  return [
    leftOut && `${counted(leftOut, 'order or bill could not be read and is', 'orders or bills could not be read and are')} left out.`,
    missingDays && `${counted(missingDays, 'day has no report yet and is', 'days have no report yet and are')} left out.${remedy}`,
    otherHours &&
      `${counted(otherHours, 'day is', 'days are')} counted by the clock of another time zone. A device in the shop's time zone corrects that.`,
  ].filter(remark => !!remark) as string[];
}

import { type Changes, changedFields, type ReportLayout, type ReportSection, reportSections, type Shop } from '#records';

/** Every layout begins with these two, and only the platform's staff can do without them. */
export const defaultSections: ReportSection[] = ['salesSummary', 'paymentSummary'];

/** A week or a month has no drawer. */
export const dailySections: ReportSection[] = ['startingCash', 'closingCash'];

/** A copy of the shop's layout. A stored order counts only when it has each section once. */
export function layoutOf({ reportOptions: options, reportOrder: order }: Shop): ReportLayout {
  const isOn = (section: ReportSection) => (options ? options[section] === true : defaultSections.includes(section));
  const known = (order ?? []).filter(section => reportSections.includes(section));
  const isWhole = known.length === reportSections.length && new Set(known).size === known.length;
  return {
    reportOptions: {
      ...Object.fromEntries(reportSections.map(section => [section, isOn(section) || null])),
      topSalesType: options?.topSalesType || 'menu',
      topSalesCount: options?.topSalesCount || 'all',
    },
    reportOrder: isWhole ? known : [...reportSections],
  };
}

/** One path for each option that differs from the stored ones, so that what another device has set meanwhile stays. */
export function layoutChanges(stored: Shop, { reportOptions, reportOrder }: ReportLayout): Changes<Shop> {
  const before: Record<string, unknown> = { ...stored.reportOptions };
  // What is off is stored as false, as null or not at all.
  const options = Object.entries(reportOptions).filter(([option, value]) => (value || null) !== (before[option] || null));
  const changes: object = Object.fromEntries(options.map(([option, value]) => [`reportOptions.${option}`, value]));
  return { ...changes, ...changedFields<Shop>(stored, { reportOrder }) };
}

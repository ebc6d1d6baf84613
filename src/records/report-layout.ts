/** The sections of a shop's own printed sales report, in the order that they have at first. */
export const reportSections = [
  'orderSummary',
  'startingCash',
  'closingCash',
  'cashSummary',
  'tips',
  'topSales',
  'salesSummary',
  'paymentSummary',
] as const;
export type ReportSection = (typeof reportSections)[number];

/** Which sections are printed, and which list the top sales are. */
export interface ReportOptions extends Partial<Record<ReportSection, boolean | null>> {
  topSalesType: 'menu' | 'category' | 'group';
  topSalesCount: '3' | '5' | '10' | 'all';
}

export interface ReportLayout {
  reportOptions: ReportOptions;
  reportOrder: ReportSection[];
}

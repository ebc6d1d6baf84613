export { paymentCard, salesCard } from './summary';
export { generateExcelData, type Heading, printout, reportMail } from './documents';
export { layoutOf } from './layout';
export { customSections, fixedSections } from './sections';

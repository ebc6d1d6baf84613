export { paymentCard, salesCard } from './summary';
export { generateExcelData, type Heading, printout, reportMail } from './documents';
export { fixedSections } from './sections';

export { CsvExportService } from './csv-export.service';
export { convertToCSV, csvText, type CsvValue } from './csv-text';

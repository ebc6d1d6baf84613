import { inject, Injectable } from '@angular/core';
import { Shell } from '#platform';
import { convertToCSV, type CsvValue } from '#records/csv';

@Injectable({ providedIn: 'root' })
export class CsvExportService {
  private readonly shell = inject(Shell);

  /** `name` has no extension. Without records there is no file. */
  async exportToCSV(records: Record<string, CsvValue>[], name: string) {
    if (!records.length) return;
    await this.shell.outside.saveFile(new File([convertToCSV(records)], `${name}.csv`, { type: 'text/csv;charset=utf-8;' }));
  }
}

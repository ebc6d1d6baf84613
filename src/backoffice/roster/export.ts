/*
 * Offers the viewer the exports that are open to them and hands the chosen one to the shell as a
 * file. The picture path switches the page to its export look, waits for it, renders the roster
 * area and then puts the worktime view back. The table path needs no drawing and builds its text
 * straight from the records. An error from either path ends as one message to the person in
 * `exportRoster`.
 */
import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { pause, Shell } from '#platform';
import { tellFailure } from '#ui';
import { dateText } from '#ui/date-text';
import { fileNameOf, rangeText, rosterCsv } from './rules/export-file';
import type { RosterSession } from './session';
import type { WeekRecords } from './week-records';

const IMAGE = 'Export as Image (beta)';
const CSV = 'Export as CSV (DEV)';
/** For the page to take on its export look. */
const REDRAW_MS = 100;

/** Saves the week as a picture or a table. */
export class RosterExport {
  private readonly gv = inject(GlobalVarService);
  private readonly shell = inject(Shell);
  savingimg = false;
  lastExported = '';

  constructor(
    private readonly session: RosterSession,
    private readonly records: WeekRecords,
    private readonly area: () => HTMLElement,
  ) {}

  exportCondition() {
    return this.records.attenderList.length > 0 && (this.session.viewer.developer || this.gv.nativeShell);
  }

  async exportRoster() {
    if (!this.exportCondition()) return;
    const buttons = [...(this.gv.nativeShell ? [] : [IMAGE]), ...(this.session.viewer.developer ? [CSV] : [])];
    const chosen = await this.session.ask(messages => messages.sheet({ header: 'Export Roster', buttons }));
    try {
      if (chosen === IMAGE) await this.downloadAsImage();
      if (chosen === CSV) await this.convertToCSV_roster();
    } catch (error) {
      tellFailure(this.session.messages, 'The roster was not exported.', error);
    }
  }

  async downloadAsImage() {
    // Taken before the view is switched, so that the `finally` block can hand back the earlier
    // choice, also when the picture fails.
    const { viewWorktime } = this.records;
    this.lastExported = dateText(new Date(), 'ddMMyy-HHmmss');
    this.savingimg = true;
    this.records.showWorktime(false);
    try {
      await this.session.messages.while(this.saveimgfunc(fileNameOf(this.session.shopdata, this.lastExported)), 'Saving roster');
    } finally {
      this.savingimg = false;
      this.records.showWorktime(viewWorktime);
    }
  }

  private async saveimgfunc(name: string) {
    // The import and the pause run side by side, so the wait adds nothing when the library takes
    // longer than 100 ms. The area is read only after both.
    const [{ domToBlob }] = await Promise.all([import('modern-screenshot'), pause(REDRAW_MS)]);
    const picture = await domToBlob(this.area(), { type: 'image/jpeg', quality: 0.9, backgroundColor: 'white' });
    await this.downloadRoster_web(name, picture);
  }

  /**
   * The file takes its type from the blob, so pictures and tables share this path.
   */
  private downloadRoster_web(name: string, content: Blob) {
    return this.shell.outside.saveFile(new File([content], name, { type: content.type }));
  }

  async convertToCSV_roster() {
    const text = rosterCsv(this.records.week, this.records.memberList, this.records.attenderList);
    await this.downloadRoster_web(`${this.getRosterFilename()}.csv`, new Blob([text], { type: 'text/csv;charset=utf-8;' }));
  }

  /**
   * Also sets `lastExported`, here to the minute, while the picture's stamp includes seconds.
   */
  private getRosterFilename() {
    this.lastExported = dateText(new Date(), 'ddMMyy-HHmm');
    return fileNameOf(this.session.shopdata, `${rangeText(this.records.week)}_${this.lastExported}`);
  }
}

import { pause } from '#platform';
import { tellFailure } from '#ui';
import { dateText } from '#ui/date-text';
import type { RosterPage } from './roster.page';
import { fileNameOf, rangeText, rosterCsv } from './rules/export-file';

const IMAGE = 'Export as Image (beta)';
const CSV = 'Export as CSV (DEV)';
/** For the page to take on its export look. */
const REDRAW_MS = 100;

export async function exportRoster(page: RosterPage) {
  if (!page.exportCondition()) return;
  const buttons = [...(page.gv.nativeShell ? [] : [IMAGE]), ...(page.viewer.developer ? [CSV] : [])];
  const chosen = await page.ask(messages => messages.sheet({ header: 'Export Roster', buttons }));
  try {
    if (chosen === IMAGE) await page.downloadAsImage();
    if (chosen === CSV) await page.convertToCSV_roster();
  } catch (error) {
    tellFailure(page.messages, 'The roster was not exported.', error);
  }
}

export async function downloadAsImage(page: RosterPage, area: HTMLElement) {
  const { viewWorktime } = page;
  page.lastExported = dateText(new Date(), 'ddMMyy-HHmmss');
  page.savingimg = true;
  page.showWorktime(false);
  try {
    await page.messages.while(saveimgfunc(page, area, fileNameOf(page.shopdata, page.lastExported)), 'Saving roster');
  } finally {
    page.savingimg = false;
    page.showWorktime(viewWorktime);
  }
}

async function saveimgfunc(page: RosterPage, area: HTMLElement, name: string) {
  const [{ domToBlob }] = await Promise.all([import('modern-screenshot'), pause(REDRAW_MS)]);
  const picture = await domToBlob(area, { type: 'image/jpeg', quality: 0.9, backgroundColor: 'white' });
  await downloadRoster_web(page, name, picture);
}

const downloadRoster_web = (page: RosterPage, name: string, content: Blob) =>
  page.shell.outside.saveFile(new File([content], name, { type: content.type }));

export async function convertToCSV_roster(page: RosterPage) {
  const text = rosterCsv(page.week, page.memberList, page.attenderList);
  await downloadRoster_web(page, `${getRosterFilename(page)}.csv`, new Blob([text], { type: 'text/csv;charset=utf-8;' }));
}

function getRosterFilename(page: RosterPage) {
  page.lastExported = dateText(new Date(), 'ddMMyy-HHmm');
  return fileNameOf(page.shopdata, `${rangeText(page.week)}_${page.lastExported}`);
}

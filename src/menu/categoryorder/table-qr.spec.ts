/*
 * Covers choosing the tables whose QR code shows a category, from the dialog to the stored links.
 * One case lets another device write while the dialog is open; the other has the database refuse
 * the writes and checks that the manager shows the old state.
 */
import { describe, expect, it } from 'vitest';
import type { QrLink, TableCell } from '#records';
import { openManager } from './manager.fixture';

const mains = { category: 'Mains', slug: 'mains' };
const sweets = { category: 'Sweets', slug: 'sweets' };
const link = (fields: Partial<QrLink>) => ({ shopkey: 'cafe1', ...fields });

/**
 * Tables 1 and 2 are in the grid but 10 is not, and only t1 and the card list Mains.
 */
const withCodes = () =>
  openManager({
    shop: {
      individualQRcategory: true,
      gridSet: [
        { tblno: 1, name: '1' },
        { tblno: 2, name: 'Terrace 2' },
      ] as TableCell[],
    },
    documents: {
      'qrlink/t1': link({ do: '1', displayCategory: [mains] }),
      'qrlink/t2': link({ do: '2' }),
      'qrlink/t10': link({ do: '10' }),
      'qrlink/card': link({ do: 'takeaway', desc: 'Card', displayCategory: [mains] }),
    },
  });

describe('categories for single tables', () => {
  it('are written at once, under the stored name, without undoing what another device set', async () => {
    const { manager, person, project, rename } = await withCodes();
    // The new name is not saved yet, so the link must still receive Mains and not Dinner.
    rename(1, 'Dinner');
    const chosen = manager.categories.setIndividualQRcategory(manager.categories.entries[1]);
    await person.tick('[2] - Terrace 2');
    // Falls between opening the dialog and confirming it; writing back the list as first loaded
    // would lose Sweets.
    await project.db.update('qrlink/t2', { displayCategory: [sweets] });
    await Promise.all([chosen, person.tap('Confirm')]);

    const options = person.saw('alert')[0].choices?.options.map(({ label, checked }) => `${label} ${checked}`);
    expect(options).toEqual(['Table.1 true', '[2] - Terrace 2 false', 'Table.10 false', 'takeaway Card true']);
    const stored = await Promise.all(['t1', 't2', 't10', 'card'].map(id => project.db.get<QrLink>(`qrlink/${id}`)));
    // Mains is added behind Sweets, and the untouched t10 is not given an empty list.
    expect(stored.map(link => link?.displayCategory)).toEqual([[], [sweets, mains], undefined, [mains]]);
  });

  it('show no mark and no switch position that the database refused', async () => {
    const { manager, person, project } = await withCodes();
    project.refuse('write', '');
    const chosen = manager.categories.setIndividualQRcategory(manager.categories.entries[2]);
    await person.tick('Table.10');
    await Promise.all([chosen, person.tap('Confirm')]);
    await manager.categories.toggleCategoryForQR(false);
    expect(manager.categories.entries.map(entry => entry.hasIndividualCategory)).toEqual([false, true, false]);
    // The switch stays on as it was, with one message for each of the two refused writes.
    expect([manager.categories.individualQRcategory, person.toasts.length]).toEqual([true, 2]);
  });
});

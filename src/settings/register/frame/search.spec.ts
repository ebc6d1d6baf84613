/*
 * Checks how a search marks texts and which sections it leaves open. The first test runs the pipe
 * alone; the second drives HubView on a test device and then reads the stored states with a second
 * view.
 */
import { expect, it } from 'vitest';
import { deviceOn, projectWith } from '#testing';
import { rich } from '#ui';
import { HighlightPipe } from './highlight.pipe';
import { HubView } from './hub-view';

// The rows cover the edges: one character or blanks mark nothing, outer blanks are dropped, tags
// and the digits of an escaped character are not found, and a bracket is taken literally.
it.each([
  ['Cashpad and cash', 'CASH ', '[Cash]pad and [cash]'],
  ['Cash', 'c', 'Cash'],
  ['Cash', '  ', 'Cash'],
  ['one\nbrick', 'br', 'one<br>[br]ick'],
  [rich`by <b>Staff</b>`, 'b>', 'by <b>Staff</b>'],
  ['Skip (dev)', '(d', 'Skip [(d]ev)'],
  ["It doesn't", '39', 'It doesn&#39;t'],
  ['<img src> & more', '> &', '&#60;img src[&#62; &#38;] more'],
])('marks in %j the search %j', (text, keyword, marked) => {
  // Square brackets stand in for the highlight spans to keep the rows readable.
  expect(new HighlightPipe().transform(text, keyword).replace(/<span class="highlight">(.*?)<\/span>/g, '[$1]')).toBe(marked);
});

it('leaves open the sections with a match, and remembers only what the person has closed', async () => {
  const device = await deviceOn(await projectWith(), { stored: { sectionToggler: { useful: false } } });
  const view = device.make(HubView);
  const openOnes = (of = view) => Object.entries(of.sectionToggler()).flatMap(([id, isOpen]) => (isOpen ? [id] : []));
  const search = (keyword: string) => {
    view.beginSearch(keyword);
    view.showMatches([
      { id: 'POS_option', text: 'Cashpad, cash' },
      { id: 'addorder', text: 'Tags' },
      { id: 'useful', text: 'No cash' },
    ]);
    return [view.matchedKeywords(), openOnes(), view.sectionTogglerAll()];
  };
  // "Cashpad, cash" has two matches and "No cash" one, which makes 3.
  expect(search('cash')).toEqual([3, ['POS_option', 'useful'], true]);
  expect(search('zebra')).toEqual([0, [], false]);

  const reopened = device.make(HubView);
  await reopened.load();
  // The searches stored nothing, so of the 14 sections only the one stored as closed stays shut.
  expect(openOnes(reopened)).toHaveLength(13);
  expect(openOnes(reopened)).not.toContain('useful');
});

import { inject, Injectable, signal } from '@angular/core';
import { DeviceStorage, type StorageKey } from '#platform';
import { searchPattern } from './highlight.pipe';

const sectionIds = [
  'servicetype',
  'payment_methods',
  'POS_setting',
  'POS_option',
  'addorder',
  'printer_setting',
  'customerorder',
  'clienttablet',
  'KDS_options',
  'addlfeatures',
  'digitalSignage',
  'useful',
  'developer',
  'docketcontrol',
] as const;
export type SectionId = (typeof sectionIds)[number];
type SectionStates = Record<SectionId, boolean>;

const STORED_STATES: StorageKey<Partial<SectionStates>> = { name: 'sectionToggler' };

const statesWhere = (isOpen: (id: SectionId) => boolean) => Object.fromEntries(sectionIds.map(id => [id, isOpen(id)])) as SectionStates;

/** Which sections of the hub are open, and what is searched for. The page provides it to its sections and rows. */
@Injectable()
export class HubView {
  readonly sectionToggler = signal(statesWhere(() => true));
  /** What the button for all sections did last: true is "opened". */
  readonly sectionTogglerAll = signal(true);
  readonly sectionTogglerLoaded = signal(false);
  readonly searchKeyword = signal('');
  readonly matchedKeywords = signal(0);

  private readonly storage = inject(DeviceStorage);

  async load() {
    const stored = await this.storage.get(STORED_STATES);
    this.show(id => stored?.[id] ?? true);
    this.sectionTogglerLoaded.set(true);
  }

  toggleSection(id: SectionId) {
    this.sectionToggler.update(states => ({ ...states, [id]: !states[id] }));
    this.storage.save(STORED_STATES, this.sectionToggler());
  }

  sectionToggleAll() {
    const open = !this.sectionTogglerAll();
    this.show(() => open);
    this.storage.save(STORED_STATES, this.sectionToggler());
  }

  /** The end of a search opens every section. */
  beginSearch(keyword: string) {
    this.searchKeyword.set(keyword);
    if (searchPattern(keyword)) return;
    this.matchedKeywords.set(0);
    this.show(() => true);
  }

  /** Counts the matches in the sections' texts, and leaves open those that have one. */
  showMatches(sections: { id?: string; text: string }[]) {
    const pattern = searchPattern(this.searchKeyword());
    if (!pattern) return;
    const matches = sections.flatMap(({ id, text }) => Array.from(text.matchAll(pattern), () => id));
    this.matchedKeywords.set(matches.length);
    this.show(id => matches.includes(id));
  }

  private show(isOpen: (id: SectionId) => boolean) {
    this.sectionToggler.set(statesWhere(isOpen));
    this.sectionTogglerAll.set(sectionIds.some(isOpen));
  }
}

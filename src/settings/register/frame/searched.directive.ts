import { computed, Directive, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import type { Wording } from '#ui';
import { HighlightPipe } from './highlight.pipe';
import { HubView } from './hub-view';

const highlight = new HighlightPipe();

/** Shows a text of the hub with the matches of its search marked: `<span [appSearched]="label">`. */
@Directive({ selector: '[appSearched]', host: { '[innerHTML]': 'trusted()' } })
export class SearchedDirective {
  readonly appSearched = input.required<Wording | null | undefined>();

  private readonly keyword = inject(HubView).searchKeyword;
  private readonly sanitizer = inject(DomSanitizer);
  private readonly markup = computed(() => highlight.transform(this.appSearched(), this.keyword()));
  /** All that people have typed is escaped already. Cleaning each text again would take a third of the time that the hub needs to open. */
  protected readonly trusted = computed(() => this.sanitizer.bypassSecurityTrustHtml(this.markup()));
}

/** The texts within an element, one on a line, also those of a closed section. Unlike `innerText`, this needs no layout. */
export function wordsIn(element: Element): string {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  const lines = [];
  while (texts.nextNode()) lines.push(texts.currentNode.textContent);
  return lines.join('\n');
}

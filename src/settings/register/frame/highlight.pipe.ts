import { Pipe, type PipeTransform } from '@angular/core';
import { htmlOf, type Wording } from '#ui';

/** Finds a search text as it was typed, in any case. A single character is no search yet. */
export function searchPattern(keyword: string | null | undefined): RegExp | undefined {
  const wanted = keyword && keyword.length > 1 && keyword.trim();
  return wanted ? new RegExp(`(${wanted.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')})`, 'gi') : undefined;
}

const unescaped = (html: string) => html.replace(/&#(\d+);/g, (_, code: string) => String.fromCharCode(+code));
/** Splitting at a pattern with one group puts its matches at the odd places. */
const isMatch = (at: number) => at % 2 === 1;

/** Markup for a text, in which the matches of the search are marked. A plain string is escaped, and tags are never searched. */
@Pipe({ name: 'highlight' })
export class HighlightPipe implements PipeTransform {
  transform(text: Wording | null | undefined, keyword: string | null | undefined): string {
    const pattern = searchPattern(keyword);
    if (!pattern) return htmlOf(text);
    const marked = (html: string) =>
      unescaped(html)
        .split(pattern)
        .map((part, at) => (isMatch(at) ? `<span class="highlight">${htmlOf(part)}</span>` : htmlOf(part)))
        .join('');
    return htmlOf(text)
      .split(/(<[^>]*>)/)
      .map((part, at) => (isMatch(at) ? part : marked(part)))
      .join('');
  }
}

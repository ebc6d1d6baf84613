/** Markup of the app's own, in which every inserted value is escaped. Made with `rich`. */
export class Rich {
  constructor(readonly html: string) {}
}

/** What a message says. A string is always plain text; its line breaks are kept. */
export type Wording = string | Rich;

type Inserted = Wording | number | null | undefined;

// "=" is escaped too: the control kit drops a whole message that holds "onload=".
const escapeHtml = (text: string) => text.replace(/[&<>"'=]/g, character => `&#${character.charCodeAt(0)};`);

export function htmlOf(value: Inserted | readonly Inserted[]): string {
  if (value instanceof Rich) return value.html;
  if (Array.isArray(value)) return value.map(htmlOf).join('');
  return escapeHtml(String((value as string | number | null) ?? '')).replace(/\r?\n/g, '<br>');
}

/** rich`Remove <b>${name}</b>?<br>This cannot be undone.` Inserted values may be rich themselves, or lists. */
export function rich(markup: TemplateStringsArray, ...values: (Inserted | readonly Inserted[])[]): Rich {
  return new Rich(markup.map((part, at) => part + htmlOf(values[at])).join(''));
}

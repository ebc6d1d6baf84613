import { rich, type Wording } from '#records/markup';
import { invoiceSettings } from '../settings';
import type { Mail } from './outside';

// Mail programs know no style sheets, so every element carries its own look.

interface Letter extends Pick<Mail, 'dest' | 'subject' | 'pictures'> {
  /** Where the app is served. */
  origin: string;
  heading: string;
  body: Wording;
}

/** A mail in the platform's look and under its name. */
export function framedMail({ dest, subject, pictures, origin, heading, body }: Letter): Mail {
  const { sender, contact, logoImage } = invoiceSettings(origin);
  const content = rich`<div style="padding:24px 12px;background:#F3F2F0;color:#222428;font:16px/1.5 Helvetica,Arial,sans-serif">
<div style="max-width:520px;margin:0 auto;padding:24px;border-radius:12px;background:#FFFFFF;overflow-wrap:anywhere">
<h1 style="margin:0 0 16px;font-size:22px">${heading}</h1>
${body}
</div>
<p style="color:#5A5D63;font-size:13px;text-align:center"><img src="${logoImage}" alt="Servora" height="24"><br>${contact}</p>
</div>`;
  // A line break in a header would begin another header.
  return { from: `Servora <${sender}>`, dest, subject: subject.replace(/\s+/g, ' '), content: content.html, pictures };
}

export const mailButton = (text: string, address: string) =>
  rich`<p style="margin:24px 0"><a href="${address}" style="display:inline-block;padding:12px 20px;border-radius:12px;background:#CF2A1A;color:#FFFFFF;font-weight:bold;text-decoration:none">${text}</a></p>`;

/** What the reader has come for: a code, an amount. */
export const mailFigure = (text: string) =>
  rich`<p style="margin:16px 0;padding:16px;border-radius:12px;background:#F3F2F0;font-size:32px;font-weight:bold;text-align:center">${text}</p>`;

/** Names and values; a name without a value is left out. */
export function mailFacts(facts: Record<string, string | undefined>) {
  const rows = Object.entries(facts)
    .filter(([, value]) => value)
    .map(
      ([name, value]) =>
        rich`<tr><td style="padding:4px 16px 4px 0;color:#5A5D63;vertical-align:top;white-space:nowrap">${name}</td><td style="padding:4px 0;text-align:right">${value}</td></tr>`,
    );
  return rich`<table style="width:100%;border-collapse:collapse;font:inherit">${rows}</table>`;
}

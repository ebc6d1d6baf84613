import createPurifier, { type DOMPurify, type WindowLike } from 'dompurify';

const words = (list: string) => list.split(' ');

const ALLOWED_TAGS = words(
  'a b big blockquote br caption center code del div em figcaption figure font h1 h2 h3 h4 h5 h6 hr i img ins li mark ol p pre s small ' +
    'span strike strong sub sup table tbody td tfoot th thead tr u ul',
);
// No class or id: with the app's own classes, a text could pass itself off as part of the screen.
const ALLOWED_ATTR = words('align alt color colspan face height href rowspan size src start style title width');

/** Colour, type, room and lines. Nothing that places a box over the screen or fetches an address. */
const HARMLESS_STYLE =
  /^(color|background-color|(font|text|margin|padding|border(?!-image)|white-space)(-.+)?|line-height|letter-spacing|list-style-type|vertical-align|word-break|(max-)?(width|height)|display|float|clear)$/;

function keepHarmlessStyles({ style }: HTMLElement) {
  for (const property of Array.from(style)) {
    if (!HARMLESS_STYLE.test(property) || /url\(|\\/i.test(style.getPropertyValue(property))) style.removeProperty(property);
  }
  // Writing it back drops what the browser did not understand.
  const understood = style.cssText;
  style.cssText = understood;
}

const purifiers = new WeakMap<WindowLike, DOMPurify>();

function purifierOf(view: WindowLike): DOMPurify {
  const known = purifiers.get(view);
  if (known) return known;
  const purifier = createPurifier(view);
  purifier.addHook('afterSanitizeAttributes', element => {
    if (element.hasAttribute('style')) keepHarmlessStyles(element as HTMLElement);
    if (element.hasAttribute('href')) {
      element.setAttribute('target', '_blank');
      element.setAttribute('rel', 'noopener noreferrer');
    }
  });
  purifiers.set(view, purifier);
  return purifier;
}

/** Formatted text that somebody wrote, without anything that runs, asks for input or embeds another page. */
export function harmlessHtml(html: string, view: WindowLike = window): string {
  return purifierOf(view).sanitize(html, { ALLOWED_TAGS, ALLOWED_ATTR, ALLOW_DATA_ATTR: false });
}

import { button, code, element, empty, quiet, table, tag } from '../elements.js';

export const title = 'TVs';
export const about = 'Switch a TV on, pair it by its pin or QR code, and see what it is told to show.';

export const tools = act => button('Switch a new TV on', () => act('add'));

const picture = src => element('img', { src, height: 72, alt: '' });

export const show = (tvs, act) =>
  tvs.length
    ? table(tvs, {
        Pin: tv => code(tv.pincode ?? ''),
        'QR code': tv => picture(`data:image/svg+xml,${encodeURIComponent(tv.qr)}`),
        Shop: tv => (tv.shopkey ? element('div', {}, code(tv.shopkey), quiet(tv.name ?? '')) : tag('not paired')),
        Mode: tv => (tv.display_mode ? tag(tv.display_mode, 'good') : ''),
        Shows: tv => element('div', {}, tv.pictures.map(picture), quiet(tv.note ?? '')),
        '': tv =>
          element(
            'div',
            {},
            button('New pin', () => act('renew', { id: tv.id })),
            ' ',
            button('Remove', () => act('remove', { id: tv.id })),
          ),
      })
    : empty('No TV is switched on.');

import { button, code, element, table, tag } from '../elements.js';

export const title = 'Maps';
export const about =
  'Without a maps service these addresses are found. Any other street stands where the first one of its suburb or state does.';

const faults = {
  refuse: 'Refuse',
  empty: 'Answer without a list',
  silent: 'Stay silent',
  zoneless: 'Know no time zone',
  routeless: 'Know no route',
};

export const tools = act =>
  element(
    'div.spread',
    {},
    Object.entries(faults).map(([fault, text]) => button(text, () => act('fail', { fault }))),
    button('Work again', () => act('mend')),
  );

export const show = ({ places, failing }) =>
  element(
    'div',
    {},
    element('p', {}, failing ? tag('Failing', 'bad') : tag('Working', 'good')),
    table(places, {
      Address: place => place.address,
      Point: place => code(`${place.latitude}, ${place.longitude}`),
      'Time zone': place => place.timeZoneId,
    }),
  );

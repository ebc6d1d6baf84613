import { code, element, empty, quiet, tag } from '../elements.js';

export const title = 'Live queries';
export const about = 'What each client follows right now. One that stays after its screen was left is a leak.';

function card(queries) {
  const [{ uid, client }] = queries;
  const heading = element('div', {}, element('b', {}, uid ?? 'Not signed in'), quiet(client));
  return element(
    'article.card.padded.stack',
    {},
    element('div.spread', {}, heading, tag(`${queries.length} open`)),
    queries.map(query => code(query.description)),
  );
}

export function show(queries) {
  const clients = [...Map.groupBy(queries, ({ uid, client }) => `${uid} ${client}`).values()];
  return clients.length ? element('div.stack', {}, clients.map(card)) : empty('No client follows anything.');
}

import { button, clock, code, element, empty, quiet, table, tag } from '../elements.js';

export const title = 'Card payments';
export const about =
  'Every attempt to pay in a cart, and the latest for each booking’s deposit. Only an authorised one has moved money; a pending one waits for your word.';

const outcomes = {
  authorised: ['Authorised', 'good'],
  refused: ['Refused', 'bad'],
  presented: ['With the bank'],
  pending: ['Pending'],
  challenged: ['At the bank’s check'],
  owed: ['To be given back', 'bad'],
  cancelled: ['Called off'],
};

const decide = ({ attempt }, act) => [
  button('Approve', () => act('approve', { attempt })),
  button('Refuse', () => act('refuse', { attempt })),
];

export const show = (charges, act) =>
  charges.length
    ? table(charges, {
        Time: charge => clock(charge.createdDate),
        Amount: ({ purchase }) => purchase && element('b', {}, `$${(purchase.cents / 100).toFixed(2)}`),
        Order: ({ purchase, reference }) => [
          purchase && `${purchase.orderno ? `#${purchase.orderno}` : 'Deposit'} at ${purchase.shopkey}`,
          quiet(code(reference)),
        ],
        Card: ({ purchase }) => purchase && [`•••• ${purchase.card.lastFour}`, quiet(purchase.email)],
        Outcome: ({ status, result, pspReference }) => [tag(...outcomes[status]), quiet(result?.refusalReason ?? pspReference)],
        '': charge => charge.status === 'pending' && element('div.spread', {}, decide(charge, act)),
      })
    : empty('No card has been presented yet.');

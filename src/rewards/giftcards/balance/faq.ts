/**
 * Lists the questions and answers about gift cards for customers, as pairs of a prompt and its
 * completion. The answers are plain text and take nothing from the code, so a change of the rules
 * has to be made here as well. That holds above all for the validity of three years, which the
 * balance page's dates follow too: a card activated on 29/02/2020 shows 01/03/2023 as its expiry.
 */
export const faq = [
  {
    prompt: 'Do I need to activate my gift card?',
    completion: 'No. A gift card is activated when it is bought, and is ready to use at once.',
  },
  {
    prompt: 'How do I use my gift card?',
    completion:
      'Tell the staff when you pay at the shop or restaurant. If the total is above your balance, pay the rest in another accepted way, such as by card or in cash.',
  },
  {
    prompt: 'Where can I use my gift card?',
    completion:
      'That depends on its brand. A brand with several branches may take it at each of them, or only where it was bought. Please ask the staff of the store when you buy it.',
  },
  { prompt: 'Does my gift card expire?', completion: 'Yes, three years (36 months) after it was first purchased.' },
  {
    prompt: 'How do I find the expiry date?',
    completion: 'Ask the staff when you use the card, or check it on your phone before you pay for a contactless order.',
  },
  {
    prompt: 'How do I check my balance?',
    completion: 'On this page. You can also ask the staff, or check it on your phone before you pay.',
  },
  { prompt: 'Can I get my balance in cash?', completion: 'No. A gift card is not redeemable for cash and cannot be refunded.' },
  {
    prompt: 'Can I use it together with a promotional offer?',
    completion: 'Yes, with any offer, unless the offer says otherwise.',
  },
];

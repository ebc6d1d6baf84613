import type { SmsCampaign, SmsSetting } from '#records/campaign';

export type Campaign = SmsCampaign & { id: string };

export interface Sample {
  type: 'sample';
  id: string;
  index: number;
  subTitle: string;
  message: string;
}

export interface Guide {
  type: 'guide';
  id: 'aboutSMS' | 'dondont';
  /** Its place in `guideShow`. */
  index: number;
  title: string;
  subTitle: string;
}

export type DashboardCard = { type: 'newMessage'; id: 'newMessage' } | (Campaign & { type: 'general' }) | Sample | Guide;

const subTitle = 'Please check before you start';
const guides: Guide[] = [
  { type: 'guide', id: 'aboutSMS', index: 0, title: 'About SMS Marketing', subTitle },
  { type: 'guide', id: 'dondont', index: 1, title: "Do & Don't in SMS Marketing", subTitle },
];

export const samplesFor = (shopname: string): Sample[] =>
  [
    [
      '[Retention]',
      `Sweet tooth alert! Kids eat FREE on SUN. Treat your little ones to a delicious meal at ${shopname} and create family memories.`,
    ],
    [
      '[Time Sale]',
      `We miss you at ${shopname}! Come back and dine with us to receive 15% off your next meal as a thank-you for your loyalty.`,
    ],
    ['[Time Sale]', `Get free 1 extra dish when you spend over $50 at ${shopname}.\nOffer ends at this weekends.`],
    [
      '[Retention]',
      "You haven't visited us in a while. We want to remind you of all the delicious dishes we have to offer.\n\n" +
        "As a token of appreciation, we're offering you 20% on your next visit. Show the message when you check out",
    ],
  ].map(([subTitle, message], index) => ({ type: 'sample', id: `sample ${index}`, index, subTitle, message }));

/** The dashboard's lists, from the campaigns that are shown, the newest first. */
export function cardsOf(campaigns: readonly Campaign[], { guideShow, sample }: SmsSetting, samples: readonly Sample[]) {
  const inState = (...states: Campaign['state'][]) =>
    campaigns.filter(({ state }) => states.includes(state)).map(campaign => ({ ...campaign, type: 'general' as const }));
  const isUnread = ({ index }: Guide) => guideShow?.[index] !== false;
  const unsent: DashboardCard[] = inState('saved', 'reserved');
  if (!unsent.length) unsent.push({ type: 'newMessage', id: 'newMessage' });
  return {
    inProgressMessage: [...unsent, ...guides.filter(isUnread)],
    completedMessage: [
      ...inState('confirmed'),
      ...samples.filter(({ index }) => sample?.[index] !== false),
      ...guides.filter(guide => !isUnread(guide)),
    ],
    savedAndConfirmedMessage: inState('saved', 'confirmed'),
  };
}

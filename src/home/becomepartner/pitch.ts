/**
 * Holds the partner page's sales text as an ordered list of sections, which `BecomepartnerPage`
 * hands to its template. Each section has a heading; text, cards and a layout class are optional,
 * and the sections here use different mixes: the first has text alone, the last has cards without
 * a layout. A reader of the list must therefore cope with each of the three being absent. Icons
 * and layouts are plain strings, so the compiler does not notice a misspelt file or class name.
 */
interface Point {
  /** Under `/assets/icon/`. */
  icon: string;
  /**
   * The steps of the last section carry their number in the title, as in "1. Receive order", so
   * adding or moving one means renumbering by hand.
   */
  title: string;
  text: string;
}

/** What the page tells of the service. `layout` is the class of a section's cards. */
export const PITCH: { heading: string; text?: string; layout?: string; points?: Point[] }[] = [
  {
    heading: 'What is SERVORA?',
    text: 'SERVORA is an easy, fast order system for businesses, which runs on phones, tablets and PCs. It is the answer to delivery, long waits for food and miscommunication.',
  },
  {
    heading: 'What is the benefit of being a restaurant partner?',
    layout: 'pairs',
    points: [
      { icon: 'benefit_icon1.png', title: 'Join process', text: 'Joining is simple.' },
      { icon: 'benefit_icon2.png', title: 'Devices', text: 'Use your phones, tablets and PCs.' },
      { icon: 'benefit_icon3.png', title: 'Data uploading', text: 'Registration is free.' },
      { icon: 'benefit_icon4.png', title: 'Daily sales', text: 'Follow your sales on your phone.' },
    ],
  },
  {
    heading: 'How long does it take to get restaurant set up on SERVORA',
    text: 'Two days: registration on the first, menus on the second.',
    layout: 'rows',
    points: [
      {
        icon: 'taketime_icon1.png',
        title: 'Sign up',
        text: 'Open a business account on your phone. With your business details it takes about a minute.',
      },
      { icon: 'taketime_icon2.png', title: 'Set up', text: 'We upload your menu from the information you send us.' },
      { icon: 'taketime_icon3.png', title: 'Start selling', text: 'Check your menu and get ready for customers.' },
    ],
  },
  {
    heading: 'How does SERVORA working process?',
    points: [
      { icon: 'process_icon1.png', title: '1. Receive order', text: 'Orders arrive through the app.' },
      { icon: 'process_icon2.png', title: '2. Food preparing', text: 'Enter the minutes that the food will take, and cook.' },
      { icon: 'process_icon3.png', title: '3. Delivery / pick up', text: 'A driver or the customer comes to collect it.' },
    ],
  },
];

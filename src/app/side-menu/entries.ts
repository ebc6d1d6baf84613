import {
  barcodeOutline,
  bicycleOutline,
  businessOutline,
  chatbubbleOutline,
  documentTextOutline,
  ellipsisHorizontalCircleOutline,
  homeOutline,
  idCardOutline,
  logInOutline,
  mailOutline,
  newspaperOutline,
  peopleOutline,
  personCircleOutline,
  qrCodeOutline,
  receiptOutline,
  settingsOutline,
  shareOutline,
  statsChartOutline,
  storefrontOutline,
} from 'ionicons/icons';
import { isPlatformStaff } from '#records';
import type { SessionUser } from '../session/session-user';

export interface Entry {
  title: string;
  icon: string;
  /** Opens as the new root and closes the drawer. */
  url?: string;
  /** Leaves the drawer open. */
  action?: 'signin' | 'share';
  show?: boolean;
  /** Other users do not see it, and the drawer says so. */
  secret?: boolean;
}

export interface MenuSection {
  heading?: string;
  /** The entry tapped last stays marked. */
  marksSelected?: boolean;
  entries: Entry[];
}

const supportPages: Entry[] = [
  { title: 'News', url: '/news', icon: newspaperOutline, show: true },
  { title: 'Give feedback', url: '/contact', icon: chatbubbleOutline, show: false },
  { title: 'Contact', url: '/contact', icon: mailOutline, show: true },
];

function adminPages({ developer, accounttype, shopkey }: SessionUser): Entry[] {
  const show = !!developer;
  return [
    { title: 'Order Record', url: '/orderrecords', icon: receiptOutline },
    { title: accounttype === 'Business' && !shopkey ? 'Register' : 'Shop Info', url: '/register', icon: settingsOutline },
    { title: 'Sales Report', url: '/saleresult', icon: statsChartOutline },
    { title: 'Summary', url: '/orderrecords/summary', icon: documentTextOutline },
    { title: 'Business', url: '/business', icon: businessOutline },
    { title: 'User', url: '/user', icon: peopleOutline },
    { title: 'QR Scan Report', url: '/qrscanreport', icon: qrCodeOutline, show },
    { title: 'Driver Applicant', url: '/applicant', icon: idCardOutline, show },
    { title: 'Other', url: '/other', icon: ellipsisHorizontalCircleOutline },
    { title: 'Barcode Generator', url: '/barcode-generator', icon: barcodeOutline, show },
  ];
}

/** The drawer of a person or a visitor. Only platform rights change it, roles in a shop do not. */
export function sectionsFor(user: SessionUser | null | undefined): MenuSection[] {
  const sections: MenuSection[] = [
    { entries: [{ title: 'Home', url: '/home', icon: homeOutline }] },
    {
      heading: 'Account',
      entries: [
        user
          ? { title: 'My details', url: '/myaccount', icon: personCircleOutline }
          : { title: 'Sign in', action: 'signin', icon: logInOutline },
      ],
    },
    {
      heading: 'Partner',
      entries: [
        { title: 'Become a Driver', url: '/signdriver', icon: bicycleOutline, show: isPlatformStaff(user), secret: true },
        { title: 'Become a Partner', url: '/becomepartner', icon: storefrontOutline },
      ],
    },
    { heading: 'More', marksSelected: true, entries: [...supportPages, { title: 'Share App', action: 'share', icon: shareOutline }] },
    ...(user?.admin ? [{ heading: 'Admin Menu', marksSelected: true, entries: adminPages(user) }] : []),
  ];
  return sections.map(section => ({ ...section, entries: section.entries.filter(entry => entry.show !== false) }));
}

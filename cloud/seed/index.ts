import type { LocalCloud } from '../server';
import { seedAdmin } from './admin';
import { seedApp } from './app';
import { seedBills } from './bills';
import { seedBookings } from './bookings';
import { seedBranches } from './branches';
import { seedBuffet } from './buffet';
import { seedCheckout } from './checkout';
import { seedGiftcards } from './giftcards';
import { seedHome, seedSupportChat } from './home';
import { seedKitchen } from './kitchen';
import { seedMenu } from './menu';
import { seedOlderCart } from './older-cart';
import { seedOrdering } from './ordering';
import { seedPayment } from './payment';
import { seedPeople, seedPlatformStaff } from './people';
import { seedPrinting } from './printing';
import { seedReviews } from './reviews';
import { seedScreens } from './screens';
import { seedRoster } from './roster';
import { Seeding } from './seeding';
import { seedSettings } from './settings';
import { seedTenders } from './tenders';
import { seedTills } from './till';
import { seedWaitlist } from './waitlist';

export { signIns } from './people';

/** In this order: the first two make the shops, the others add to them. */
const seeds: ((seeding: Seeding) => void | Promise<void>)[] = [
  seedSettings,
  seedOrdering,
  seedPeople,
  seedMenu,
  seedPrinting,
  seedApp,
  seedCheckout,
  seedOlderCart,
  seedPayment,
  seedHome,
  seedReviews,
  seedBranches,
  seedTills,
  seedBills,
  seedTenders,
  seedGiftcards,
  seedAdmin,
  seedKitchen,
  seedBuffet,
  seedBookings,
  seedWaitlist,
  seedRoster,
  seedScreens,
];

/** Fills an empty project with shops that are open at any hour, and a person of every role. */
export async function seed(cloud: LocalCloud, project: string) {
  const seeding = new Seeding(cloud, project);
  for (const part of seeds) await part(seeding);
}

/** Fills an empty project for somebody who opens shops of his own: `admin` and `developer`, and the help chat's answers. */
export async function seedWithoutExamples(cloud: LocalCloud, project: string) {
  const seeding = new Seeding(cloud, project);
  await seedPlatformStaff(seeding);
  seedSupportChat(seeding);
}

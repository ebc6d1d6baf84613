import type { Backend } from '../function';
import { marketplaceStores, marketplaceToken } from './marketplace-link';
import { supportAi } from './support-ai';

export const home: Backend = {
  functions: {
    supportAi,
    getUberEatsProvisioningAccessToken: marketplaceToken('eats.pos_provisioning'),
    getUberEatsAccessToken: marketplaceToken('eats.store eats.order'),
    getUberLoginStoreInfo: marketplaceStores,
    getUberStoreInfo: marketplaceStores,
  },
};

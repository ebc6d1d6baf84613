/*
 * Lists the support chat and marketplace functions by name for the backend's merged table; two of
 * the names share one store lookup, `marketplaceStores`.
 */
import type { Backend } from '../function';
import { getUberEatsAccessToken, getUberEatsProvisioningAccessToken, marketplaceStores } from './marketplace-link';
import { supportAi } from './support-ai';
import { recordQuestion, storeEmbeddings } from './support-records';

export const home: Backend = {
  functions: {
    supportAi,
    recordQuestion,
    storeEmbeddings,
    getUberEatsProvisioningAccessToken,
    getUberEatsAccessToken,
    getUberLoginStoreInfo: marketplaceStores,
    getUberStoreInfo: marketplaceStores,
  },
};

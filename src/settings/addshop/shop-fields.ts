import { type Shop, slugOf } from '#records';
import type { AddshopPage } from './addshop.page';
import { keywordsOfName } from '#records/shop-search';

const USUAL_ZONE = 'Australia/Brisbane';

const LOCAL_PART = /[^\s()<>[\]\\.,;:@"]+(\.[^\s()<>[\]\\.,;:@"]+)*|".+"/;
const DOMAIN = /\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,}/;
const EMAIL = new RegExp(`^(${LOCAL_PART.source})@(${DOMAIN.source})$`, 'i');

export const isShopEmail = (text: string) => !text || EMAIL.test(text);

/** The shop's fields as the form has them. */
export function formFields(form: AddshopPage) {
  const { img, imgthumb, position, openhours, strictopenhour, strictopenhourForTablet, pointColor, stored } = form;
  const name = form.name.trim();
  return {
    name,
    namelower: slugOf(name),
    searchKeyword: [...keywordsOfName(name), ...form.searchKeyword],
    shortinfo: form.shortinfo,
    contact: form.contact.trim(),
    email: form.email.trim(),
    address: form.address.trim(),
    timeZoneId: form.timeZoneId || USUAL_ZONE,
    servicestatus: serviceStatusOf(stored ?? {}),
    ...{ img, imgthumb, position, openhours, strictopenhour, strictopenhourForTablet, pointColor },
  } satisfies Shop;
}

const serviceStatusOf = ({ deliverable, takeawayable, dineinable }: Shop) => ({
  delivery: deliverable || null,
  takeaway: takeawayable || null,
  dinein: dineinable || null,
  ...{ selfdelivery: null, QRtakeaway: null, QRtable: null, clienttablet: null, onlineorder: null, booking: null },
});

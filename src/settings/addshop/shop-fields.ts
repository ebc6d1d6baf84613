/*
 * Turns the form into the fields of a shop's record. The texts for name, contact, email and
 * address are trimmed, the name also yields the lower-case form and search words, and what the
 * form lacks gets a default.
 */
import { type Shop, slugOf } from '#records';
import type { AddshopPage } from './addshop.page';
import { keywordsOfName } from '#records/shop-search';

const USUAL_ZONE = 'Australia/Brisbane';
const NO_SERVICE = { selfdelivery: null, QRtakeaway: null, QRtable: null, clienttablet: null, onlineorder: null, booking: null };

const LOCAL_PART = /[^\s()<>[\]\\.,;:@"]+(\.[^\s()<>[\]\\.,;:@"]+)*|".+"/;
const DOMAIN = /\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,}/;
/**
 * The brackets around each source hold its alternatives together; without them `^` and `$` would
 * each bind to one alternative only.
 */
const EMAIL = new RegExp(`^(${LOCAL_PART.source})@(${DOMAIN.source})$`, 'i');

export const isShopEmail = (text: string) => !text || EMAIL.test(text);

/** The shop's fields as the form has them. */
export function formFields(form: AddshopPage) {
  // Trimmed once here, so that the name, `namelower` and the keywords come from the same text.
  const name = form.name.trim();
  // With no stored shop all three are undefined, and `||` turns them into null below.
  const { deliverable, takeawayable, dineinable } = form.stored ?? {};
  return {
    name,
    namelower: slugOf(name),
    searchKeyword: [...keywordsOfName(name), ...form.searchKeyword],
    shortinfo: form.shortinfo,
    contact: form.contact.trim(),
    email: form.email.trim(),
    address: form.address.trim(),
    timeZoneId: form.timeZoneId || USUAL_ZONE,
    servicestatus: { ...NO_SERVICE, delivery: deliverable || null, takeaway: takeawayable || null, dinein: dineinable || null },
    img: form.img,
    imgthumb: form.imgthumb,
    position: form.position,
    openhours: form.openhours,
    strictopenhour: form.strictopenhour,
    strictopenhourForTablet: form.strictopenhourForTablet,
    pointColor: form.pointColor,
  } satisfies Shop;
}

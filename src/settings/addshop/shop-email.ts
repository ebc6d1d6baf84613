/**
 * Tests a whole text against an email pattern, and lets an empty text pass.
 */
const LOCAL_PART = /[^\s()<>[\]\\.,;:@"]+(\.[^\s()<>[\]\\.,;:@"]+)*|".+"/;
const DOMAIN = /\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,}/;
const EMAIL = new RegExp(`^(${LOCAL_PART.source})@(${DOMAIN.source})$`, 'i');

export const isShopEmail = (text: string) => !text || EMAIL.test(text);

/*
 * Starts the local cloud on a small web root, fetches the page it serves and checks the payment
 * settings that `servedSettings` finds there.
 */
import { writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { startCloud } from '../../cloud/server';
import { temporaryFolder } from '../../cloud/services.fixture';
import { servedSettings } from './environment';

const { JSDOM } = createRequire(import.meta.url)('jsdom') as { JSDOM: new (page: string) => { window: { document: Document } } };

// The client key is made of characters that are easily damaged on the way into a page: `">` would
// end an attribute and its tag, and `$&` in a replacement text of `String.replace` stands for the
// matched text. It must come back unchanged.
it.each([
  { cardVendors: {}, payments: { dropin: 'local', gateway: 'local' } },
  {
    cardVendors: { dropin: { DROPIN_CLIENT_KEY: 'test_"><script>$&', PAYMENT_MODE: 'test', MERCHANT_ACCOUNT: 'TillsAU' } },
    payments: { dropin: 'vendor', clientKey: 'test_"><script>$&', dropinEnvironment: 'test', merchantAccount: 'TillsAU', gateway: 'local' },
  },
])(
  'an app that the local cloud serves takes cards by the vendors that it is connected to: $cardVendors',
  async ({ cardVendors, payments }) => {
    const webRoot = temporaryFolder();
    writeFileSync(join(webRoot, 'index.html'), '<head></head>');
    const cloud = await startCloud({ webRoot, cardVendors });
    onTestFinished(async () => {
      await cloud.web?.compressor.settled();
      await cloud.close();
    });
    // The page goes through an HTML parser, so the settings are read from a document, as in a
    // browser.
    const { document } = new JSDOM(await (await fetch(cloud.origin)).text()).window;
    expect(servedSettings(cloud.origin, document).payments).toMatchObject(payments);
  },
);

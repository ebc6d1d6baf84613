/*
 * Runs `harmlessHtml` in a jsdom window and compares the markup letter by letter, so spacing and
 * the order of attributes count too.
 */
import { createRequire } from 'node:module';
import type { WindowLike } from 'dompurify';
import { expect, it } from 'vitest';
import { harmlessHtml } from './harmless-html';

/**
 * The cast names just the part of jsdom that is used, in place of its own types.
 */
const { JSDOM } = createRequire(import.meta.url)('jsdom') as { JSDOM: new () => { window: WindowLike } };
/**
 * One window for all rows, which therefore share one purifier.
 */
const { window } = new JSDOM();

it.each([
  ['<p style="color: red; position: fixed; top: 0">Hi</p>', '<p style="color: red;">Hi</p>'],
  ['<b style="background-image: url(//spy.example/a); font-size: 20px">Hi</b>', '<b style="font-size: 20px;">Hi</b>'],
  ['<img src="a.png" onerror="steal()"><script>steal()</script>', '<img src="a.png">'],
  ['<a href="javascript:steal()" class="sv-bar">Pay</a>', '<a>Pay</a>'],
  ['<a href="https://shop.example">Us</a>', '<a href="https://shop.example" target="_blank" rel="noopener noreferrer">Us</a>'],
  ['<form><input name="card"></form><iframe src="//x.example"></iframe><style>*{display:none}</style>', ''],
])('%s becomes %j', (written, shown) => expect(harmlessHtml(written, window)).toBe(shown));

/*
 * Checks the maps client against a faked `fetch`, so nothing goes over the network. Each test sets
 * one response, then looks at the address asked for or at the value handed back.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { mapsServiceAt } from './remote';

const maps = mapsServiceAt({ address: 'https://maps.example', key: 'secret' });
const point = { latitude: -27.47, longitude: 153.02 };
const answering = (response: Response) => vi.spyOn(globalThis, 'fetch').mockResolvedValue(response);

afterEach(() => vi.restoreAllMocks());

it('adds the key to an address that cannot add parameters of its own', async () => {
  const fetch = answering(Response.json({ status: 'ZERO_RESULTS', results: [] }));
  expect(await maps.find('1 A St&key=x')).toEqual({ results: [] });
  // The typed "&" and "=" arrive encoded, so they stay part of `address`.
  expect(fetch).toHaveBeenCalledWith('https://maps.example/maps/api/geocode/json?address=1+A+St%26key%3Dx&key=secret');
});

it('does not pass a refused key off as an unknown address', async () => {
  answering(Response.json({ status: 'REQUEST_DENIED', results: [] }));
  // Without `results`, unlike the empty list that means nothing was found.
  expect(await maps.find('1 A St')).toEqual({});
});

it('hands out the picture itself, not its address with the key', async () => {
  answering(new Response('map', { headers: { 'Content-Type': 'image/png' } }));
  expect(await maps.pictureOf(point)).toBe('data:image/png;base64,bWFw');
});

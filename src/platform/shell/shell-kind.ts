import { Capacitor } from '@capacitor/core';
import { environment } from '../environment';

export type ShellPlatform = 'android' | 'ios';

/** The platform that `?shell=android` or `?shell=ios` asked this browser tab to play; `?shell=off` ends it. */
export function simulatedPlatform(): ShellPlatform | undefined {
  // In a hosted project a link must not give a till pretended printers.
  if (!environment.cloudOrigin) return undefined;
  try {
    const asked = new URLSearchParams(location.search).get('shell');
    if (asked) sessionStorage.setItem('shell', asked);
    const platform = sessionStorage.getItem('shell');
    return platform === 'android' || platform === 'ios' ? platform : undefined;
  } catch {
    // No browser, or one that blocks site data.
    return undefined;
  }
}

export const runsInShell = () => Capacitor.isNativePlatform() || simulatedPlatform() !== undefined;

import { Capacitor } from '@capacitor/core';
import { environment } from '../environment';

export type ShellPlatform = 'android' | 'ios';

const QUESTION =
  'Play a phone in this tab? This is for trying things out: whatever it prints goes to pretended printers, and never to the kitchen.';

/** The platform that `?shell=android` or `?shell=ios` asked this browser tab to play; `?shell=off` ends it. */
export function simulatedPlatform(): ShellPlatform | undefined {
  // In a hosted project a link must not give a till pretended printers.
  if (!environment.cloudOrigin) return undefined;
  try {
    const asked = new URLSearchParams(location.search).get('shell');
    // Any page can send a till's browser here, and would take the kitchen's dockets away.
    if (asked && asked !== sessionStorage.getItem('shell')) {
      if (asked !== 'off' && !confirm(QUESTION)) leaveOut('shell');
      else sessionStorage.setItem('shell', asked);
    }
    const platform = sessionStorage.getItem('shell');
    return platform === 'android' || platform === 'ios' ? platform : undefined;
  } catch {
    // No browser, or one that blocks site data.
    return undefined;
  }
}

/** Or it would be asked again. */
function leaveOut(parameter: string) {
  const address = new URL(location.href);
  address.searchParams.delete(parameter);
  history.replaceState(history.state, '', address);
}

export const runsInShell = () => Capacitor.isNativePlatform() || simulatedPlatform() !== undefined;

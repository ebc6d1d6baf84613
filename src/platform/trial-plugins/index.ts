import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';

/** The shell's own plug-in for the system's lock-task mode. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? nativeKiosk() : pretendedKiosk),
})
export abstract class KioskPlugin {
  abstract echo(call: { message: string }): Promise<unknown>;
  abstract onStartLockTask(): Promise<unknown>;
  abstract onStopLockTask(): Promise<unknown>;
}

/** The shell's own plug-in for the delivery marketplace. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? nativeMarketplace() : pretendedMarketplace),
})
export abstract class UberPlugin {
  abstract onViewController(): Promise<unknown>;
}

// A registered plug-in answers to every name, so the injector must not get it: it would call its `ngOnDestroy`.
function nativeKiosk(): KioskPlugin {
  const plugin = registerPlugin<KioskPlugin>('KioskPlugin');
  return {
    echo: call => plugin.echo(call),
    onStartLockTask: () => plugin.onStartLockTask(),
    onStopLockTask: () => plugin.onStopLockTask(),
  };
}

function nativeMarketplace(): UberPlugin {
  const plugin = registerPlugin<UberPlugin>('UberPlugin');
  return { onViewController: () => plugin.onViewController() };
}

const pretend = (happening: string) => async () => console.info(`Outside the shell: ${happening}.`);

const pretendedKiosk: KioskPlugin = {
  echo: async call => call,
  onStartLockTask: pretend('the device would be locked to this app'),
  onStopLockTask: pretend('the device would be unlocked'),
};

const pretendedMarketplace: UberPlugin = { onViewController: pretend("the marketplace's view would open") };

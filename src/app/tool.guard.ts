import { inject } from '@angular/core';
import { type ActivatedRouteSnapshot, type CanActivateFn, Router } from '@angular/router';
import { Messages } from '#ui';
import { barrierTo, type ToolGuard, type ToolName } from './access';
import { DeviceLock } from './device-lock';
import { GlobalVarService } from './global-var.service';
import { AuthDataService } from './session/auth-data.service';
import type { SessionUser } from './session/session-user';

const reasons = { permission: 'No permission to access', 'staff lock': 'Open the staff lock on the home page first.' };

/**
 * Leads home whoever finds the tool's button closed there. At start it waits until the session knows who is signed in, and before it
 * turns anybody back, for the server: a right may have been given since the device last ran.
 */
export function toolGuard(tool: ToolName, isForEverybody = (_page: ActivatedRouteSnapshot) => false): ToolGuard {
  const guard: CanActivateFn = async page => {
    // A locked device shows only its one screen, and goes on to do so when its account is barred.
    if (isForEverybody(page) || inject(DeviceLock).address) return true;
    const [gv, authdata, messages, router] = [inject(GlobalVarService), inject(AuthDataService), inject(Messages), inject(Router)];
    const barrierFor = (user: SessionUser | null) => barrierTo(tool, user, gv.isStaffLocked);
    const barrier = barrierFor(await authdata.knownUser()) && barrierFor(await authdata.confirmedUser());
    if (!barrier) return true;
    messages.toast(reasons[barrier]);
    return router.parseUrl('/home');
  };
  return Object.assign(guard, { toolOf: (page: ActivatedRouteSnapshot) => (isForEverybody(page) ? undefined : tool) });
}

import { Injectable } from '@angular/core';
import { type ActivatedRouteSnapshot, type CanActivate, Router } from '@angular/router';
import { GlobalVarService } from './global-var.service';

const ADMIN_PAGES = ['business', 'user', 'other'];

/** Decides at once, without waiting for the session: an address typed at start leads home even for an administrator. */
@Injectable({ providedIn: 'root' })
export class AdminGuard implements CanActivate {
  constructor(
    private readonly gv: GlobalVarService,
    private readonly router: Router,
  ) {}

  canActivate(route: ActivatedRouteSnapshot) {
    const { user } = this.gv;
    if (user && (user.admin || !ADMIN_PAGES.includes(route.url[0]?.path))) return true;
    void this.router.navigateByUrl('/');
    return false;
  }
}

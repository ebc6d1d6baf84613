import { Injectable } from '@angular/core';
import { type ActivatedRouteSnapshot, type CanActivate, Router } from '@angular/router';
import { Messages } from '#ui';
import { GlobalVarService } from './global-var.service';
import { AuthDataService } from './session/auth-data.service';

const ADMIN_PAGES = ['business', 'user', 'other'];

/** Leads everybody else home. An address that is opened at start, or reloaded, waits until the session knows who is signed in. */
@Injectable({ providedIn: 'root' })
export class AdminGuard implements CanActivate {
  constructor(
    private readonly gv: GlobalVarService,
    private readonly authdata: AuthDataService,
    private readonly messages: Messages,
    private readonly router: Router,
  ) {}

  async canActivate(route: Pick<ActivatedRouteSnapshot, 'url'>) {
    const user = this.gv.user ?? (await this.messages.while(this.authdata.knownUser()));
    return !!user && (!!user.admin || !ADMIN_PAGES.includes(route.url[0]?.path)) ? true : this.router.parseUrl('/');
  }
}

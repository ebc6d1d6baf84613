import { type CanActivateFn, NavigationEnd } from '@angular/router';
import { Subject } from 'rxjs';

type Target = string | unknown[];

/** Stands in for `Router` and `NavController`: it shows no page, it only knows where the app went. */
export class Navigation {
  /** Every address gone to, and "back". */
  readonly visited: string[] = [];
  readonly events = new Subject<NavigationEnd>();
  url = '/home';
  /** What stands before the open page. */
  guards: CanActivateFn[] = [];

  navigateByUrl = async (target: Target) => {
    this.url = typeof target === 'string' ? target : target.join('/');
    this.visited.push(this.url);
    this.events.next(new NavigationEnd(this.visited.length, this.url, this.url));
    return true;
  };
  navigate = this.navigateByUrl;
  navigateRoot = this.navigateByUrl;
  navigateForward = this.navigateByUrl;
  navigateBack = this.navigateByUrl;

  get routerState() {
    return { snapshot: { root: { routeConfig: { canActivate: this.guards } } } };
  }
  setDirection = () => undefined;
  currentNavigation = () => null;
  back = () => void this.visited.push('back');
  pop = async () => this.visited.push('back') > 0;
}

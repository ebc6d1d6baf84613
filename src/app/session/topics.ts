import { inject, Injectable } from '@angular/core';
import { Shell } from '#platform';
import { GlobalVarService } from '../global-var.service';
import type { SessionUser } from './session-user';

export const personalTopics = ({ uid, shopkey, admin }: SessionUser) =>
  [uid, shopkey, admin && 'adminnoti'].filter(topic => typeof topic === 'string');

/** Keeps `gv`'s list of push topics true to the signed-in person, and takes the device off those that are no longer theirs. */
@Injectable({ providedIn: 'root' })
export class Topics {
  private readonly gv = inject(GlobalVarService);
  private readonly shell = inject(Shell);
  private personal: string[] = [];

  follow(user: SessionUser) {
    void this.replace(personalTopics(user));
    for (const topic of [...this.personal, ...this.gv.get_notireject()]) this.gv.set_subscribe_notilist(topic);
  }

  /** The refusal topics stay joined. Never fails: the next registration drops what could not be left. */
  async leave() {
    this.gv.subscribe_notilist = [];
    await this.replace([]);
  }

  private replace(personal: string[]) {
    const former = this.personal.filter(topic => !personal.includes(topic));
    this.personal = personal;
    return Promise.all(
      former.map(topic => {
        this.gv.remove_subscribe_notilist(topic);
        return this.shell.push.unsubscribe(topic).catch(error => console.warn(`The topic "${topic}" was not left.`, error));
      }),
    );
  }
}

import { inject, Injectable } from '@angular/core';
import { deviceKeys, type SessionUser } from '#app';
import { Database, DeviceStorage, type Doc } from '#platform';
import { newsPath, type NewsPost } from '#records';
import type { Role } from '../role';

/** The posts that are pinned to the home page, for whomever. */
@Injectable({ providedIn: 'root' })
export class PinnedNews {
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  posts?: Doc<NewsPost>[];

  /** Until they are read, those of the app's last run. */
  async recall() {
    this.posts ??= (await this.storage.get(deviceKeys.pinnedNews)) ?? undefined;
  }

  async read() {
    this.posts = await this.db.list({ collection: newsPath, where: [['displayathome', '==', true]] });
    this.storage.save(deviceKeys.pinnedNews, this.posts);
  }
}

/** The posts meant for this reader in this role, last first. */
export function newsFor(posts: Doc<NewsPost>[] = [], role: Role | undefined, user: SessionUser | null | undefined): Doc<NewsPost>[] {
  const shopkey = user?.shopkey;
  const hasRole = role === 'personal' || (role === 'business' ? shopkey : user?.driver);
  return posts
    .filter(({ data: { posttarget } }) => (role && hasRole && posttarget?.[role]) || (shopkey && posttarget?.shopkey?.includes(shopkey)))
    .reverse();
}

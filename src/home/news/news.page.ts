/*
 * Lists the latest news for the reader and lets administrators write, edit, pin, retarget and
 * delete posts. `getnews` fills `newslist`, filtered by `isMeantFor`, and changes made through
 * `write` read the list again afterwards. One set of form fields serves new and edited posts:
 * `edit` fills it, and `post` sends and clears it. Text is stored with plain line breaks, shown
 * with `<br>`, and turned back for editing.
 */
import { Component, DestroyRef, inject, type OnInit, ViewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { flag, flagOutline } from 'ionicons/icons';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Doc, Held, serverTime, type WriteOutcome } from '#platform';
import { docIn, newsPath, type NewsPost, toDate } from '#records';
import { Messages, tellFailure, tellIfQueued, useIcons, whileShown } from '#ui';
import { UiModule } from '#ui/controls';
import { FormattedTextPipe } from '#ui/formatted-text';
import { VideoFrameComponent } from '#ui/video';
import { br2nl, isMeantFor, nl2br } from './audience';

useIcons({ flag, flagOutline });

/**
 * Counted before the filter, so a reader may see fewer: of 20 posts read, 8 for drivers only leave
 * a customer with 12.
 */
const LATEST = 20;

type Audience = 'personal' | 'business' | 'driver';
/** `shopkey` is what stands in its administration row's field. */
type ListedPost = Doc<NewsPost> & { shopkey: string };

/** The platform's news, each post for its own readers. Administrators write them here. */
@Component({
  selector: 'app-news',
  imports: [UiModule, IonMenuButton, FormattedTextPipe, VideoFrameComponent],
  templateUrl: './news.page.html',
  styleUrl: './news.page.scss',
})
export class NewsPage implements OnInit {
  @ViewChild(IonContent) private scroller?: IonContent;
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages).withDefaults({ toast: { duration: 2200 } });
  private readonly held = new Held(inject(DestroyRef));

  newslist: ListedPost[] = [];
  loading = true;
  failed = false;
  /** The ids of the posts whose administration row is open. */
  readonly adminmenu = new Set<string>();

  newpost = false;
  /**
   * The id of the post in the form; empty when none is being edited.
   */
  nowEditingKey = '';
  posting = false;
  subtitle = '';
  title = '';
  content = '';
  ytlink = '';
  posttarget: NonNullable<NewsPost['posttarget']> = { personal: true, business: true, driver: true };
  displayathome = false;

  protected readonly chips = [
    { target: 'personal', label: 'Personal' },
    { target: 'driver', label: 'Driver' },
    { target: 'business', label: 'Business' },
  ] as const;
  protected readonly toDate = toDate;

  get isAdmin() {
    return !!this.gv.user?.admin;
  }

  /**
   * Editing and deleting need both flags, `admin` and `developer`.
   */
  get mayEdit() {
    return this.isAdmin && !!this.gv.user?.developer;
  }

  /**
   * `posting` keeps a second press from sending the same post again while the first is under way.
   */
  get canPost() {
    return !!(this.subtitle && this.title && this.content) && !this.posting;
  }

  ngOnInit() {
    void this.getnews();
  }

  async getnews() {
    [this.loading, this.failed] = [true, false];
    try {
      const reading = this.db.list({ collection: newsPath, orderBy: [['postdate', 'desc']], limit: LATEST });
      // The reader is awaited together with the posts, because filtering before the session is
      // known would treat a member as a visitor.
      const [posts, reader] = await this.held.latest('news', Promise.all([reading, this.authdata.knownUser()]));
      this.newslist = posts
        .filter(({ data }) => isMeantFor(data, reader))
        .map(({ id, data }) => ({ id, data: { ...data, content: nl2br(data.content ?? '') }, shopkey: data.posttarget?.shopkey ?? '' }));
    } catch (error) {
      console.warn('The news were not read.', error);
      // The former list stays in place; only the flag tells that it could not be renewed.
      this.failed = true;
    }
    this.loading = false;
  }

  /**
   * Without a key a new id is made and the post is set; with one the post is updated. Either way
   * `postdate` becomes the server's time, so an edited post moves to the top of the list.
   */
  async post(key = '') {
    if (!this.isAdmin || !this.canPost) return;
    const { subtitle, title, content, posttarget, displayathome } = this;
    const post = { subtitle, title, content, posttarget, displayathome, status: null, postdate: serverTime(), ytlink: this.ytlink || null };
    const path = docIn(newsPath, key || this.db.newId());
    this.posting = true;
    const written = await this.write(
      key ? this.db.update(path, post) : this.db.set(path, post),
      key ? 'Post has been edited.' : 'Post added.',
    );
    this.posting = false;
    // After a failure the form keeps its text, so that it can be sent again.
    if (!written) return;
    this.newpost = false;
    this.nowEditingKey = this.subtitle = this.title = this.content = this.ytlink = '';
  }

  edit({ id, data, shopkey }: ListedPost) {
    if (!this.mayEdit) return;
    this.newpost = false;
    this.nowEditingKey = id;
    [this.subtitle, this.title, this.content, this.ytlink] = [
      data.subtitle ?? '',
      data.title ?? '',
      br2nl(data.content),
      data.ytlink ?? '',
    ];
    // A copy, so that changes in the form do not touch the listed post before it is sent. An empty
    // shop field becomes undefined.
    this.posttarget = { ...data.posttarget, shopkey: shopkey || undefined };
    this.displayathome = !!data.displayathome;
    void this.scroller?.scrollToTop(300);
  }

  async deleteNews(id: string) {
    if (!this.mayEdit) return;
    // A duration of 0 keeps the toast open until it is answered, and only a confirmed answer goes
    // on to delete.
    const question = this.messages.toast(id, { header: 'remove', button: 'Confirm', closable: 'Cancel', duration: 0 });
    if (await whileShown(this.held, 'remove', question).closed)
      await this.write(this.db.delete(docIn(newsPath, id)), 'Post has been deleted.');
  }

  async flagnews(state: 'on' | 'off', id: string) {
    if (this.isAdmin) await this.write(this.db.update(docIn(newsPath, id), { displayathome: state === 'on' }));
  }

  async edittarget(post: ListedPost, target: Audience) {
    if (!this.isAdmin) return;
    const before = post.data.posttarget;
    // The row changes at once, before the database answers. From `{ personal: true }`, a tap on
    // driver gives `{ personal: true, driver: true }`. `before` is left unaltered, so the `catch`
    // can put it back.
    const posttarget = (post.data.posttarget = { ...before, [target]: !before?.[target], shopkey: post.shopkey || undefined });
    try {
      tellIfQueued(this.messages, await this.db.update(docIn(newsPath, post.id), { posttarget }));
    } catch (error) {
      post.data.posttarget = before;
      tellFailure(this.messages, 'The audience was not changed.', error);
    }
  }

  protected toggleRow(id: string) {
    // `Set.delete` returns false when the id was not there, which is the case for adding it.
    if (!this.adminmenu.delete(id)) this.adminmenu.add(id);
  }

  /**
   * Catches every failure itself, so callers need only look at the boolean. True means that the
   * write did not fail, and `tellIfQueued` gets its outcome; the new reading of the list is
   * started but not awaited.
   */
  private async write(writing: Promise<WriteOutcome>, ifStored?: string): Promise<boolean> {
    try {
      tellIfQueued(this.messages, await writing, ifStored);
      void this.getnews();
      return true;
    } catch (error) {
      tellFailure(this.messages, 'The news were not changed.', error);
      return false;
    }
  }
}

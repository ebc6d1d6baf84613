/*
 * Lists driver applications with their pictures for an admin who is also a developer. Opening the
 * page loads the newest ten, and each further call of `getdata` reads a longer list from the start
 * and replaces the one shown.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { AuthDataService } from '#app';
import { Database } from '#platform';
import { storedPicture } from '#platform/files';
import { toDate } from '#records';
import { applicationsPath, type DriverApplication } from '#records/account';
import { UiModule } from '#ui/controls';
import { ListFootComponent } from '../lists/list-foot.component';

const AT_A_TIME = 10;

/**
 * A picture that was not handed in is left out, so `pictures` holds none, one or two, the licence
 * before the passport.
 */
const withPictures = (application: DriverApplication) => ({
  ...application,
  date: toDate(application.createdDate ?? null),
  pictures: (['licence', 'passport'] as const).flatMap(kind =>
    application[kind] ? { kind, url: storedPicture(application[kind].url) } : [],
  ),
});

/** The latest applications to drive, the newest last. Earlier ones can be fetched: anybody can apply, and bury the others. */
@Component({
  selector: 'app-applicant',
  imports: [UiModule, ListFootComponent],
  templateUrl: './applicant.page.html',
  styleUrl: './applicant.page.scss',
})
export class ApplicantPage implements OnInit {
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  userlist: ReturnType<typeof withPictures>[] = [];
  selectedImg?: string;
  loading = true;
  failed = false;
  hasMore = false;

  ngOnInit() {
    void this.getdata();
  }

  /** Shows more each time. */
  async getdata() {
    // Ten at first, then 20 once ten are shown.
    const limit = this.userlist.length + AT_A_TIME;
    Object.assign(this, { loading: true, failed: false });
    const user = await this.authdata.knownUser();
    try {
      // Anybody else gets an empty list without a query, and `hasMore` stays false.
      const mayRead = user?.admin && user.developer;
      const newest = mayRead ? await this.db.list({ collection: applicationsPath, orderBy: [['createdDate', 'desc']], limit }) : [];
      // A full answer suggests more. With exactly ten stored this is true once, until the next
      // call gets 10 of 20.
      this.hasMore = newest.length === limit;
      this.userlist = newest.map(({ data }) => withPictures(data)).toReversed();
    } catch (error) {
      console.warn('The applications were not read.', error);
      this.failed = true;
    }
    this.loading = false;
  }
}

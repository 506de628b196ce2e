/*
 * Lists the users of an activity with their attempts, profiles and a score in percent, one page at
 * a time. The first load, a refresh and scrolling share fetchReport, which uses the page counter
 * to decide whether to replace the list or add to it. The score follows the grading method of the
 * activity and is worked out here from the attempts that came with each user.
 */
import { Component, Input } from '@angular/core';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { AddonModH5PActivityReportPage, reportPageTemplate } from '../../classes/report-page';
import { AddonModH5PActivityGradeMethod } from '../../constants';
import { AddonModH5PActivity } from '../../services/h5pactivity';
import type { AddonModH5PActivityAttempt, AddonModH5PActivityData, AddonModH5PActivityUserAttempts } from '../../types';

type ShownUser = AddonModH5PActivityUserAttempts & { user: CoreUserProfile; score?: number };

/** How all users are doing in an activity. */
@Component({
  selector: 'page-addon-mod-h5pactivity-users-attempts',
  template: reportPageTemplate('addon-mod-h5pactivity-users-attempts'),
  standalone: false,
})
export class AddonModH5PActivityUsersAttemptsPage extends AddonModH5PActivityReportPage {
  users: ShownUser[] = [];
  /** The next one to ask for. */
  page = 0;
  canLoadMore = false;
  fetchMoreUsersFailed = false;

  async fetchMoreUsers(complete: () => void): Promise<void> {
    try {
      if (this.h5pActivity) await this.fetchReport(this.h5pActivity);
    } catch (error) {
      // The failure is only noted and shown. The list and the page counter stay as they are, so
      // another try asks for the same page.
      this.fetchMoreUsersFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading more users');
    }
    // Called after a failure and without an activity too, as the caller waits for it to end its
    // loading state.
    complete();
  }

  async openUser({ userid, attempts }: AddonModH5PActivityUserAttempts): Promise<void> {
    // Users without attempts stay in the list but have no report to open.
    if (attempts.length) await CoreNavigator.navigate(`../userattempts/${userid}`);
  }

  protected override async fetchReport({ id, grademethod }: AddonModH5PActivityData, refresh = false): Promise<void> {
    const { cmId, courseId } = this;
    // The counter has to go back before the request, which uses it, and before the list is put
    // together, as page 0 replaces the old users.
    if (refresh) this.page = 0;
    const { users, canLoadMore } = await AddonModH5PActivity.getUsersAttempts(id, { cmId, page: this.page });
    // The order of the users is kept although their profiles load side by side. One profile that
    // fails rejects the whole page before anything is shown or counted.
    const shown = await Promise.all(
      users.map(async (user) => ({
        ...user,
        user: await CoreUser.getProfile(user.userid, courseId, true),
        score: getScore(user, grademethod),
      })),
    );
    this.users = this.page ? [...this.users, ...shown] : shown;
    this.canLoadMore = canLoadMore;
    // Moves on only after success: after page 0 has been shown, the next call asks for page 1 and
    // appends it.
    this.page++;
    this.fetchMoreUsersFailed = false;
  }

  protected override invalidate({ id }: AddonModH5PActivityData): Promise<void> {
    return AddonModH5PActivity.invalidateAllUsersAttempts(id);
  }

  protected override getSubject(): object {
    return {};
  }
}

/** The report itself. */
@Component({
  selector: 'addon-mod-h5pactivity-users-attempts',
  templateUrl: './users-attempts.html',
  standalone: false,
  styleUrls: ['../../classes/report.scss', './users-attempts.scss'],
})
export class AddonModH5PActivityUsersAttemptsComponent {
  @Input({ required: true }) page!: AddonModH5PActivityUsersAttemptsPage;
}

/**
 * A maximum of 0 gives 0 percent, as the division would give NaN or Infinity.
 */
const toPercentage = ({ rawscore, maxscore }: AddonModH5PActivityAttempt): number =>
  maxscore ? (100 * rawscore) / maxscore : 0;

/** In percent. */
function getScore(
  { attempts, scored }: AddonModH5PActivityUserAttempts,
  method: AddonModH5PActivityGradeMethod,
): number | undefined {
  // No score is derived from attempts when grading is manual. Undefined keeps that apart from a
  // real 0.
  if (method === AddonModH5PActivityGradeMethod.MANUAL) return undefined;
  // The average counts all attempts. Other methods take the first of the scored attempts, or
  // nothing if there are none.
  const counting =
    method === AddonModH5PActivityGradeMethod.AVERAGE_ATTEMPT ? attempts : (scored?.attempts.slice(0, 1) ?? []);
  // Rounding comes last: 3 of 3 and 1 of 3 give (100 + 33.33) / 2 = 66.67, shown as 67. Without a
  // counting attempt the result is undefined, which also avoids dividing by 0.
  return counting.length
    ? Math.round(counting.reduce((sum, attempt) => sum + toPercentage(attempt), 0) / counting.length)
    : undefined;
}

/*
 * Loads and shows the attempts of one user, who is either named in the route or the current user
 * of the site. The page settles the user first, and its fetching, invalidating and subject all
 * depend on that id. Its base class decides when these steps run, and the component receives the
 * whole page as its input.
 */
import { Component, Input } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { AddonModH5PActivityUserReportPage, reportPageTemplate } from '../../classes/report-page';
import { AddonModH5PActivity } from '../../services/h5pactivity';
import type { AddonModH5PActivityAttempt, AddonModH5PActivityData, AddonModH5PActivityUserAttempts } from '../../types';

/** The attempts of one user. */
@Component({
  selector: 'page-addon-mod-h5pactivity-user-attempts',
  template: reportPageTemplate('addon-mod-h5pactivity-user-attempts'),
  standalone: false,
})
export class AddonModH5PActivityUserAttemptsPage extends AddonModH5PActivityUserReportPage {
  userId = 0;
  isCurrentUser = false;
  attemptsData?: AddonModH5PActivityUserAttempts;

  async openAttempt({ id }: AddonModH5PActivityAttempt): Promise<void> {
    await CoreNavigator.navigate(`../../attemptresults/${id}`);
  }

  protected override readParams(): void {
    const current = CoreSites.getCurrentSiteUserId();
    // An absent parameter and 0 both lead to the current user, so the page also works without a
    // user in its route.
    this.userId = CoreNavigator.getRouteNumberParam('userId', { route: this.route }) || current;
    this.isCurrentUser = this.userId === current;
  }

  protected override async fetchReport({ id }: AddonModH5PActivityData): Promise<void> {
    const { cmId, userId } = this;
    // The user id is known beforehand, so both requests can run at once. If either fails,
    // attemptsData keeps its earlier value.
    const [attempts] = await Promise.all([
      AddonModH5PActivity.getUserAttempts(id, { cmId, userId }),
      this.fetchUser(userId),
    ]);
    this.attemptsData = attempts;
  }

  protected override invalidate({ id }: AddonModH5PActivityData): Promise<void> {
    return AddonModH5PActivity.invalidateUserAttempts(id, this.userId);
  }

  protected override getSubject(): { userId: number } {
    return { userId: this.userId };
  }
}

/** The report itself. */
@Component({
  selector: 'addon-mod-h5pactivity-user-attempts',
  templateUrl: './user-attempts.html',
  styleUrl: '../../classes/report.scss',
  standalone: false,
})
export class AddonModH5PActivityUserAttemptsComponent {
  @Input({ required: true }) page!: AddonModH5PActivityUserAttemptsPage;
}

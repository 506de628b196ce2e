/*
 * Loads and shows what a user answered in one attempt, with a page class for the data and a
 * component for the display. The page reads the attempt id from its route and fills in the steps
 * that its base class leaves open: fetching, invalidating and naming the subject of the report.
 * The component receives the whole page as its input.
 */
import { Component, Input } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { AddonModH5PActivityUserReportPage, reportPageTemplate } from '../../classes/report-page';
import { ADDON_MOD_H5PACTIVITY_COMPONENT } from '../../constants';
import { AddonModH5PActivity } from '../../services/h5pactivity';
import type { AddonModH5PActivityAttemptResults, AddonModH5PActivityData } from '../../types';

/** What somebody has answered in one attempt. */
@Component({
  selector: 'page-addon-mod-h5pactivity-attempt-results',
  template: reportPageTemplate('addon-mod-h5pactivity-attempt-results'),
  standalone: false,
})
export class AddonModH5PActivityAttemptResultsPage extends AddonModH5PActivityUserReportPage {
  readonly component = ADDON_MOD_H5PACTIVITY_COMPONENT;
  protected override loadingError = 'Error loading attempt.';
  attemptId = 0;
  attempt?: AddonModH5PActivityAttemptResults;

  protected override readParams(): void {
    // Unlike the user id of the attempts page, this parameter has no fallback.
    this.attemptId = CoreNavigator.getRequiredRouteNumberParam('attemptId', { route: this.route });
  }

  protected override async fetchReport({ id }: AddonModH5PActivityData): Promise<void> {
    this.attempt = await AddonModH5PActivity.getAttemptResults(id, this.attemptId, { cmId: this.cmId });
    // The route names only the attempt, so its owner is known once the results are there. The two
    // requests cannot run side by side.
    await this.fetchUser(this.attempt.userid);
  }

  protected override invalidate({ id }: AddonModH5PActivityData): Promise<void> {
    return AddonModH5PActivity.invalidateAttemptResults(id, this.attemptId);
  }

  protected override getSubject(): { attemptId: number } {
    return { attemptId: this.attemptId };
  }
}

/** The report itself. */
@Component({
  selector: 'addon-mod-h5pactivity-attempt-results',
  templateUrl: './attempt-results.html',
  standalone: false,
  styleUrls: ['../../classes/report.scss', './attempt-results.scss'],
})
export class AddonModH5PActivityAttemptResultsComponent {
  @Input({ required: true }) page!: AddonModH5PActivityAttemptResultsPage;
}

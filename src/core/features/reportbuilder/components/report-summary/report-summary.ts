/*
 * Turns the details of one report into a link and a list of title and text pairs for its template.
 * The opener hands over the details, and ngOnInit works everything out once from them, so
 * replacing the input later doesn't change what is shown. Closing only dismisses the modal and
 * hands nothing back.
 */
import { Component, Input, type OnInit } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { ModalController } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import type { CoreReportBuilderReportDetail } from '../../types';

/** Shows who has created a report, when, and what it is about. */
@Component({
  selector: 'core-report-builder-report-summary',
  templateUrl: './report-summary.html',
  styleUrl: './report-summary.scss',
  standalone: false,
})
export class CoreReportBuilderReportSummaryComponent implements OnInit {
  /**
   * Must be set before ngOnInit, which takes the object apart straight away and would throw on
   * undefined.
   */
  @Input() reportDetail!: CoreReportBuilderReportDetail;

  reportUrl = '';
  /** Keys of titles, with their texts. */
  reportDetailToDisplay: { title: string; text: string }[] = [];

  ngOnInit(): void {
    const { id, sourcename, timecreated, timemodified, modifiedby } = this.reportDetail;
    this.reportUrl = CorePath.concatenatePaths(
      CoreSites.getRequiredCurrentSite().getURL(),
      `/reportbuilder/view.php?id=${id}`,
    );
    // The times come in seconds while userDate gets milliseconds, so 1700000000 is passed as
    // 1700000000000.
    this.reportDetailToDisplay = [
      { title: 'core.reportbuilder.reportsource', text: sourcename },
      { title: 'core.reportbuilder.timecreated', text: CoreTimeUtils.userDate(timecreated * 1000) },
      { title: 'addon.mod_data.timemodified', text: CoreTimeUtils.userDate(timemodified * 1000) },
      { title: 'core.reportbuilder.modifiedby', text: modifiedby.fullname },
    ];
  }

  closeModal(): void {
    void ModalController.dismiss();
  }
}

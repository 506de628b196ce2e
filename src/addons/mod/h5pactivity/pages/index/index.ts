import { Component, type OnDestroy } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';
import type { AddonModH5PActivityIndexComponent } from '../../components/index/index';

/** For so many milliseconds after the end of the content, the user can leave without being asked. */
const SAFE_TIME = 10_000;

/** The page of an H5P activity: it asks before somebody loses what only the content knows. */
@Component({
  selector: 'page-addon-mod-h5pactivity-index',
  template: activityPageTemplate('addon-mod-h5pactivity-index', '(onActivityFinish)="setCanleaveSafely($event)"'),
  standalone: false,
})
export class AddonModH5PActivityIndexPage
  extends CoreCourseModuleMainActivityPage<AddonModH5PActivityIndexComponent>
  implements CanLeave, OnDestroy
{
  canLeaveSafely = false;
  remainingTimeout?: ReturnType<typeof setTimeout>;

  /** Not while something is played, as a refresh would start the content from the beginning. */
  override get canRefresh(): boolean {
    return super.canRefresh && !this.losesWork;
  }

  private get losesWork(): boolean {
    const { activityComponent: activity, canLeaveSafely } = this;
    return !!activity?.playing && !activity.saveStateEnabled && !canLeaveSafely;
  }

  ngOnDestroy(): void {
    clearTimeout(this.remainingTimeout);
  }

  async canLeave(): Promise<boolean> {
    if (!this.losesWork || this.activityComponent?.isOpeningPage) return true;
    await CoreDomUtils.showConfirm(Translate.instant('core.confirmleaveunknownchanges')); // rejects when the user stays
    return true;
  }

  setCanleaveSafely(canLeave: boolean): void {
    this.canLeaveSafely = canLeave;
    clearTimeout(this.remainingTimeout);
    this.remainingTimeout = setTimeout(() => (this.canLeaveSafely = false), SAFE_TIME);
  }
}

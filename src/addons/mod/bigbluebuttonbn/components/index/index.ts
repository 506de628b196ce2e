import { Component, type OnInit } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreGroupInfo, CoreGroups } from '@/core/services/groups';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_BBB_COMPONENT } from '../../constants';
import { AddonModBBB } from '../../services/bigbluebuttonbn';
import { readRecordings } from '../../services/recordings';
import type { AddonModBBBData, AddonModBBBMeetingInfo, AddonModBBBPlayback, AddonModBBBRecording } from '../../types';

/**
 * Time after which a meeting that was joined is looked at again, even if the user has not come back, in milliseconds.
 */
const JOIN_TIME = 10000;

/** What an error of the site has to say when the user has no business in a meeting. */
const RESTRICTED = 'restrictedcontextexception';

/** A room for video meetings, with the way in and what was recorded there. */
@Component({
  selector: 'addon-mod-bbb-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModBBBIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit {
  override component = ADDON_MOD_BBB_COMPONENT;
  protected override pluginName = 'bigbluebuttonbn';

  bbb?: AddonModBBBData;
  groupInfo?: CoreGroupInfo;
  /** Whose room is shown. 0 for that of everybody. */
  groupId = 0;
  meetingInfo?: AddonModBBBMeetingInfo;
  recordings?: AddonModBBBRecording[];
  /** What was shown before the user began to select another group, until the room of that one is there. */
  private roomBefore?: Pick<AddonModBBBIndexComponent, 'groupId' | 'meetingInfo' | 'recordings'>;

  get showRoom(): boolean {
    return !!this.meetingInfo && (this.meetingInfo.features?.['showroom'] ?? !this.meetingInfo.features);
  }

  get showRecordings(): boolean {
    return !!this.meetingInfo && (this.meetingInfo.features?.['showrecordings'] ?? !this.meetingInfo.features);
  }

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent();
  }

  /** Whether the activity's header tells a time already. */
  isInHeader(time: number): boolean {
    return !!this.module.dates?.some(({ timestamp }) => timestamp === time);
  }

  /** Shows the room of another group. When that fails, everything stays with the one that was shown last. */
  async groupChanged(groupId: number): Promise<void> {
    const { meetingInfo, recordings } = this;
    const before = (this.roomBefore ??= { groupId: this.groupId, meetingInfo, recordings });
    this.groupId = groupId;
    this.showLoading = true;
    try {
      await this.fetchMeetingInfo();
      await this.fetchRecordings();
      if (groupId !== this.groupId) return; // the user has selected another one meanwhile
    } catch (error) {
      if (groupId !== this.groupId) return;
      Object.assign(this, before);
      void CoreDomUtils.showErrorModal(error);
    }
    this.roomBefore = undefined;
    this.showLoading = false;
  }

  async joinRoom(): Promise<void> {
    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      const url = await AddonModBBB.getJoinUrl(this.module.id, this.groupId);
      await CoreUtils.openInBrowser(url, { showBrowserWarning: false });
      await CoreApp.waitForResume(JOIN_TIME);
      void CoreUtils.ignoreErrors(this.updateMeetingInfo(true));
    });
  }

  async endMeeting(): Promise<void> {
    const { bbb, groupId } = this;
    if (!bbb) return;
    try {
      await CoreDomUtils.showConfirm(
        Translate.instant('addon.mod_bigbluebuttonbn.end_session_confirm'),
        Translate.instant('addon.mod_bigbluebuttonbn.end_session_confirm_title'),
        Translate.instant('core.yes'),
      );
    } catch {
      // the user has decided not to end the meeting
      return;
    }

    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      await AddonModBBB.endMeeting(bbb.id, groupId);
      void CoreUtils.ignoreErrors(this.updateMeetingInfo());
    });
  }

  toggle(recording: AddonModBBBRecording): void {
    recording.expanded = !recording.expanded;
  }

  async openPlayback(event: Event, { url }: AddonModBBBPlayback): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    try {
      await CoreSites.getRequiredCurrentSite().openInBrowserWithAutoLogin(url);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  protected override async fetchContent(): Promise<void> {
    const { module, courseId } = this;
    [this.bbb, this.groupInfo] = await Promise.all([
      AddonModBBB.getBBB(courseId, module.id),
      CoreGroups.getActivityGroupInfo(module.id),
    ]);
    this.description = this.bbb.intro;
    this.dataRetrieved.emit(this.bbb);

    const groupId = CoreGroups.validateGroupId(this.groupId, this.groupInfo);
    // the user may have lost the group: its room must not stay under the name of another one
    if (groupId !== this.groupId) Object.assign(this, { groupId, meetingInfo: undefined, recordings: undefined });
    if (this.groupInfo.separateGroups && !this.groupInfo.groups.length) throw new CoreError(getNoJoinMessage());
    await this.fetchMeetingInfo();
    await this.fetchRecordings();
  }

  protected async fetchMeetingInfo(updateCache = false): Promise<void> {
    const { bbb, groupId, module } = this;
    if (!bbb) return;
    try {
      const info = await AddonModBBB.getMeetingInfo(bbb.id, groupId, { cmId: module.id, updateCache });
      if (groupId !== this.groupId) return;
      const { statusrunning, userlimit = 0, participantcount = 0, moderatorcount = 0 } = info;
      if (statusrunning && userlimit > 0 && participantcount + moderatorcount === userlimit) {
        info.statusmessage = Translate.instant('addon.mod_bigbluebuttonbn.userlimitreached');
      }
      this.meetingInfo = info;
    } catch (error) {
      throw getErrorCode(error) === RESTRICTED ? new CoreError(getNoJoinMessage()) : error;
    }
  }

  protected async fetchRecordings(): Promise<void> {
    const { bbb, groupId, module } = this;
    if (!bbb || !this.showRecordings) return;
    const recordings = readRecordings(await AddonModBBB.getRecordings(bbb.id, groupId, { cmId: module.id }));
    if (groupId === this.groupId) this.recordings = recordings;
  }

  protected async updateMeetingInfo(updateCache = false): Promise<void> {
    if (!this.bbb) return;
    this.showLoading = true;
    try {
      await AddonModBBB.invalidateAllGroupsMeetingInfo(this.bbb.id);
      await this.fetchMeetingInfo(updateCache);
    } finally {
      this.showLoading = false;
    }
  }

  protected override async invalidateContent(): Promise<void> {
    await CoreUtils.allPromises([
      AddonModBBB.invalidateBBBs(this.courseId),
      CoreGroups.invalidateActivityGroupInfo(this.module.id),
      ...(this.bbb
        ? [
            AddonModBBB.invalidateAllGroupsMeetingInfo(this.bbb.id),
            AddonModBBB.invalidateAllGroupsRecordings(this.bbb.id),
          ]
        : []),
    ]);
  }

  protected override async logActivity(): Promise<void> {
    if (!this.bbb) return;
    await CoreUtils.ignoreErrors(AddonModBBB.logView(this.bbb.id));
    await this.analyticsLogEvent('mod_bigbluebuttonbn_view_bigbluebuttonbn');
  }
}

const getNoJoinMessage = (): string => Translate.instant('addon.mod_bigbluebuttonbn.view_nojoin');

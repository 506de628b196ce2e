import { Directive, EventEmitter, type OnDestroy, Output, ViewChild } from '@angular/core';
import type { CoreIframePlay } from '@/core/components/iframe/iframe';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreH5PIframeComponent } from '@/core/features/h5p/components/h5p-iframe/h5p-iframe';
import { CoreXAPIOffline } from '@/core/features/xapi/services/offline';
import { CoreXAPI, type CoreXAPIGetStateOptions } from '@/core/features/xapi/services/xapi';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { ADDON_MOD_H5PACTIVITY_STATE_ID, ADDON_MOD_H5PACTIVITY_TRACK_COMPONENT as TRACK_COMPONENT } from '../constants';
import { AddonModH5PActivity } from '../services/h5pactivity';
import { AddonModH5PActivityPlayback } from '../services/h5pactivity-playback';
import type { AddonModH5PActivityAccessInfo, AddonModH5PActivityData } from '../types';
import { type AddonModH5PActivityMessage, getContextId, isH5PEventForApp } from './messages';

const TRACKING_ERROR = 'Error sending tracking data.';
/** Time to wait for the last messages of a content, in milliseconds: it saves its state while it is being closed. */
const LAST_MESSAGES = 2000;

/** Passes on what the user does in a content, and knows how far the user is. */
@Directive()
export abstract class AddonModH5PActivityTrackingComponent
  extends CoreCourseModuleMainActivityComponent
  implements OnDestroy
{
  /** Told once the site has results of the whole content. */
  @Output() readonly onActivityFinish = new EventEmitter<boolean>();

  h5pActivity?: AddonModH5PActivityData;
  accessInfo?: AddonModH5PActivityAccessInfo;
  saveStateEnabled = false;
  saveFreq?: number;
  contentState?: string;

  readonly site = CoreSites.getRequiredCurrentSite();

  /** All frames that have played something here. A frame may send its last messages after it was removed. */
  private readonly frames = new Set<CoreH5PIframeComponent>();
  private readonly listening = new AbortController();
  /** The activity that is being played. */
  private played?: AddonModH5PActivityData;
  /** Whether the page of the app is being reloaded or closed. There is no time left to send anything then. */
  private isAppClosing = false;
  /** Whether the site may have dropped the state, as the content is done. */
  private isStateOld = false;
  /**
   * Whether the user was told that the site refuses how far he is. Contents say that at any tap in the app, also at the
   * one that closes the message.
   */
  private isRefusalTold = false;

  @ViewChild(CoreH5PIframeComponent) set frame(frame: CoreH5PIframeComponent | undefined) {
    if (frame) this.frames.add(frame);
  }

  constructor() {
    super();
    const { signal } = this.listening;
    window.addEventListener('message', (event) => void this.onIframeMessage(event), { signal });
    window.addEventListener(
      'beforeunload',
      () => {
        this.isAppClosing = true;
        // the user may have decided to stay
        Zone.runOutsideAngular(() => setTimeout(() => (this.isAppClosing = false), LAST_MESSAGES));
      },
      { signal },
    );
  }

  /** Takes what is done in a content of the device. */
  readonly onResults: CoreIframePlay['onResults'] = (commit, isLeft) =>
    AddonModH5PActivityPlayback.take(commit, isLeft, this.siteId, (message) => this.receive(message));

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    Zone.runOutsideAngular(() =>
      setTimeout(() => {
        this.listening.abort();
        if (this.played) void CoreUtils.ignoreErrors(AddonModH5PActivityPlayback.end(this.played, this.siteId));
        if (this.isStateOld) void CoreUtils.ignoreErrors(this.keepState());
      }, LAST_MESSAGES),
    );
  }

  protected async checkHasOffline(): Promise<void> {
    if (this.h5pActivity) this.hasOffline = await CoreXAPIOffline.contextHasData(this.h5pActivity.context, this.siteId);
  }

  /** How far the user was the last time. */
  protected async loadContentState(activity: AddonModH5PActivityData): Promise<void> {
    // the state that was loaded before may belong to an attempt that is over
    this.contentState = undefined;
    this.isStateOld = false;
    this.saveStateEnabled = !!this.accessInfo && AddonModH5PActivity.isSaveStateEnabled(activity, this.accessInfo);
    if (!this.saveStateEnabled) return;

    this.saveFreq = activity.savestatefreq;
    const options = this.getStateOptions(CoreSitesReadingStrategy.PREFER_NETWORK);
    const text = await CoreXAPI.getState(TRACK_COMPONENT, activity.context, ADDON_MOD_H5PACTIVITY_STATE_ID, options);
    if (text !== null) this.contentState = CoreTextUtils.parseJSON<{ h5p?: string } | null>(text, null)?.h5p ?? '{}';
  }

  /**
   * Stores the latest state on the device, so that a user who goes on without a connection doesn't start within an
   * attempt that is over.
   */
  private async keepState(): Promise<void> {
    const options = this.getStateOptions(CoreSitesReadingStrategy.ONLY_NETWORK);
    await CoreXAPI.getStateFromServer(
      TRACK_COMPONENT,
      this.h5pActivity!.context,
      ADDON_MOD_H5PACTIVITY_STATE_ID,
      options,
    );
  }

  private getStateOptions(readingStrategy: CoreSitesReadingStrategy): CoreXAPIGetStateOptions {
    return { siteId: this.siteId, appComponent: this.component, appComponentId: this.module.id, readingStrategy };
  }

  /** To be called before a content shows. */
  protected async beginPlaying(activity: AddonModH5PActivityData): Promise<void> {
    if (this.played) return;
    this.played = activity;
    await CoreUtils.ignoreErrors(AddonModH5PActivityPlayback.begin(activity, this.courseId, this.siteId));
  }

  /** Hears what is done in the site's own player. */
  protected async onIframeMessage(event: MessageEvent): Promise<void> {
    if ([...this.frames].some((frame) => frame.hasSent(event))) await this.receive(event.data);
  }

  private async receive(data: unknown): Promise<void> {
    if (!this.h5pActivity || !isH5PEventForApp(data)) return;
    const { action, statements } = data;
    try {
      if (
        action === 'xapi_post_statement' &&
        Array.isArray(statements) &&
        this.isCurrentActivity(statements[0]?.object?.id)
      ) {
        if (CoreXAPI.canPostStatementsInSite(this.site)) await this.postStatements(data, this.h5pActivity);
      } else if (this.saveStateEnabled && this.isCurrentActivity(data.activityId)) {
        if (action === 'xapi_post_state' && data.stateData !== undefined) await this.postState(data, this.h5pActivity);
        else if (action === 'xapi_delete_state') await this.deleteState(data);
      }
    } catch (error) {
      const isState = action !== 'xapi_post_statement';
      if (isState && this.isRefusalTold) return;
      this.isRefusalTold ||= isState;
      void CoreDomUtils.showErrorModalDefault(error, TRACKING_ERROR);
    }
  }

  protected isCurrentActivity(iri?: string): boolean {
    return !!iri && this.site.containsUrl(iri) && getContextId(iri) === this.h5pActivity?.context;
  }

  protected async postStatements(
    { component, statements = [] }: AddonModH5PActivityMessage,
    activity: AddonModH5PActivityData,
  ): Promise<void> {
    // while older results wait on the device, new ones have to wait behind them
    const { hasOffline: offline, courseId, siteId } = this;
    const options = { offline, courseId, extra: activity.name, siteId };
    const sending = CoreXAPI.postStatements(activity.context, component, JSON.stringify(statements), options);
    // not after the site has answered: states that are saved meanwhile belong to what the user does next
    void this.deleteOfflineStates();
    const isSent = await sending;
    // stays true if other results were stored meanwhile
    this.hasOffline ||= !isSent;
    if (!isSent) return;
    this.isStateOld = this.saveStateEnabled;

    await CoreUtils.ignoreErrors(AddonModH5PActivity.invalidateUserAttempts(activity.id, undefined, siteId));
    if (statements.every(({ object }) => object?.id?.includes('subContentId='))) return;
    this.onActivityFinish.emit(true);
    this.checkCompletion();
  }

  protected async postState(
    { component, activityId = '', agent = {}, stateId = '', stateData = '' }: AddonModH5PActivityMessage,
    { name }: AddonModH5PActivityData,
  ): Promise<void> {
    const { hasOffline, isAppClosing, courseId, siteId } = this;
    const offline = hasOffline || isAppClosing;
    const isSent = await CoreXAPI.postState(component, activityId, agent, stateId, stateData, {
      offline,
      courseId,
      extra: name,
      siteId,
    });
    this.hasOffline ||= !isSent;
  }

  protected async deleteState({
    component,
    activityId = '',
    agent = {},
    stateId = '',
  }: AddonModH5PActivityMessage): Promise<void> {
    const { courseId, siteId, h5pActivity } = this;
    const isSent = await CoreXAPI.deleteState(component, activityId, agent, stateId, {
      courseId,
      extra: h5pActivity?.name,
      siteId,
    });
    // If the deletion waits on the device, the next states have to wait there as well: once they were on the site, this
    // deletion would hide them.
    this.hasOffline ||= !isSent;
  }

  protected async deleteOfflineStates(): Promise<void> {
    if (!this.h5pActivity) return;
    await CoreUtils.ignoreErrors(
      CoreXAPIOffline.deleteStates(TRACK_COMPONENT, { itemId: this.h5pActivity.context, siteId: this.siteId }),
    );
  }
}

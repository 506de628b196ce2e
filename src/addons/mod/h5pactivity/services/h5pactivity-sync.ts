/*
 * Sends the H5P results and states that wait on the device to the site, activity by activity. A
 * sync reads the waiting rows once, asks the site which results have arrived and which states are
 * outdated, and only then sends: the results in sequence, then the states. Both steps write into
 * one shared result object, from which callers learn the warnings and whether something was
 * updated. A sync of a whole site first brings back what was interrupted and then runs its
 * activities side by side. Asking has to come before sending, as results that arrive change what
 * the site answers about attempts.
 */
import { Injectable } from '@angular/core';
import { askSite } from '@/core/classes/arrived';
import { changedOnSite } from '@/core/classes/errors/changed-on-site';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import type { CoreSyncTable } from '@/core/classes/sync-base';
import { CoreCourseActivitySyncBaseProvider } from '@/core/features/course/classes/activity-sync';
import { isModuleNotFound } from '@/core/features/course/classes/module-not-found';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreCourseSync } from '@/core/features/course/services/course-sync';
import { CoreXAPIAgent } from '@/core/features/xapi/classes/agent';
import { CoreXAPIIRI } from '@/core/features/xapi/classes/iri';
import { STATE_DELETED } from '@/core/features/xapi/constants';
import {
  CORE_XAPI_STATEMENTS_TABLE,
  CORE_XAPI_STATES_TABLE,
  type CoreXAPIStateDBRecord,
  type CoreXAPIStatementsDBRecord,
} from '@/core/features/xapi/services/database';
import { CoreXAPIOffline } from '@/core/features/xapi/services/offline';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { type ArrivedResults, findArrivedResults, findWhole } from '../classes/has-arrived';
import { getResultTexts } from '../classes/result-texts';
import {
  ADDON_MOD_H5PACTIVITY_AUTO_SYNCED,
  ADDON_MOD_H5PACTIVITY_COMPONENT,
  ADDON_MOD_H5PACTIVITY_SYNC_INTERVAL,
} from '../constants';
import type { AddonModH5PActivityData } from '../types';
import { AddonModH5PActivity } from './h5pactivity';
import { AddonModH5PActivityPlayback } from './h5pactivity-playback';

/**
 * The part of a stored change that is the same for every row of results; syncStatements adds the
 * site and the key of the row.
 */
const RESULTS: CoreSyncTable<CoreXAPIStatementsDBRecord> = {
  table: CORE_XAPI_STATEMENTS_TABLE,
  getTexts: ({ statements }) => getResultTexts(statements),
};

/**
 * Stored states for which the site has something newer, each with its version: a state that is saved again meanwhile is
 * not among them.
 */
type Outdated = Set<string>;

/** Sends what people have done without a line. */
@Injectable({ providedIn: 'root' })
export class AddonModH5PActivitySyncProvider extends CoreCourseActivitySyncBaseProvider<CoreCourseModuleSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_H5PACTIVITY_AUTO_SYNCED;

  override syncInterval = ADDON_MOD_H5PACTIVITY_SYNC_INTERVAL;
  protected override componentTranslatableString = 'h5pactivity';

  constructor() {
    super('AddonModH5PActivitySyncProvider');
  }

  /**
   * With `force`, activities are synced without asking isSyncNeeded first.
   */
  async syncAllActivities(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('H5P activities', (id) => this.syncAllOfSite(id, force), siteId);
  }

  /**
   * The waiting rows are read only if the base class sees no need: then something made or changed
   * since the last sync is reason enough.
   */
  override async isSyncNeeded(contextId: number, siteId?: string): Promise<boolean> {
    if (await super.isSyncNeeded(contextId, siteId)) return true;
    const [statements, states] = await this.getWaiting(contextId, siteId);
    const times = [
      ...statements.map(({ timecreated }) => timecreated),
      ...states.map(({ timemodified }) => timemodified),
    ];
    // Rows carry milliseconds, while the comparison gets whole seconds: 1700000000999 becomes
    // 1700000000.
    const changes = times.map((time) => ({ timemodified: Math.floor(time / 1000) }));
    return this.hasChangedSinceSync(contextId, changes, siteId);
  }

  /**
   * Answers undefined if no sync was needed, which syncAllOfSite tells apart from a sync that
   * changed nothing.
   */
  async syncActivityIfNeeded(contextId: number, siteId?: string): Promise<CoreCourseModuleSyncResult | undefined> {
    return (await this.isSyncNeeded(contextId, siteId)) ? this.syncActivity(contextId, siteId) : undefined;
  }

  async syncActivity(contextId: number, siteId = CoreSites.getCurrentSiteId()): Promise<CoreCourseModuleSyncResult> {
    // Checked before the sync starts, so that being offline rejects at once and leaves the sync
    // time as it was.
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
    // what somebody does meanwhile is newer than what is sent here
    return this.startSync(contextId, siteId, () =>
      CoreXAPIOffline.whileSending({ siteId, contextId }, () => this.syncActivityData(contextId, siteId)),
    );
  }

  /**
   * Works on the rows as they were read at the start. A state that is saved again meanwhile is
   * recognised later by its version, see syncStates.
   */
  protected async syncActivityData(contextId: number, siteId: string): Promise<CoreCourseModuleSyncResult> {
    this.logger.debug(`Try to sync H5P activity with context ID '${contextId}'`);
    const [statements, states] = await this.getWaiting(contextId, siteId);
    const result: CoreCourseModuleSyncResult = { updated: false, warnings: [] };
    // With nothing waiting, the sync counts as done and its time is noted, without looking for the
    // activity.
    if (!statements.length && !states.length) {
      await this.setSyncTime(contextId, siteId);
      return result;
    }

    // Takes the first course id that isn't empty, results before states: with 0 and 7 it is 7.
    // Without one, the activity can't be looked up, and the rows are sent without asking what the
    // site has.
    const courseId = [...statements, ...states].find(({ courseid }) => courseid)?.courseid;
    const activity = courseId ? await this.findActivity(courseId, contextId, siteId) : undefined;
    // if the views of the activity can't be sent, they wait for the next sync
    if (activity)
      await CoreUtils.ignoreErrors(
        CoreCourseLogHelper.syncActivity(ADDON_MOD_H5PACTIVITY_COMPONENT, activity.id, siteId),
      );
    // Asked before anything is sent: the site dates an attempt by its arrival, so the stored states would look older
    // than the results that are sent here.
    const [outdated, arrived] = activity
      ? await Promise.all([
          this.findOutdated(activity, states, siteId),
          findArrivedResults(activity.id, statements, siteId),
        ])
      : [new Set<string>(), { ids: [], lastAttempt: 0 }];
    // Outdated states are left out here, as syncStates refuses them instead of sending them.
    const current = states.filter((state) => !outdated.has(versionOf(state)));
    // Not awaited here: `sending` keeps its failure for waitForChanges, while the chain below
    // continues from a caught copy, so that a refused result doesn't hold back the states.
    const sending = this.syncStatements(activity?.id, statements, siteId, result, arrived, current);
    // States are sent after the results: if the site refuses both, the user is told of the results, and not of the
    // state.
    const sendingStates = sending
      .catch(() => undefined)
      .then(() => this.syncStates(contextId, states, siteId, result, outdated));
    // If this throws, the sync time below isn't set.
    await this.waitForChanges(contextId, result, [sending, sendingStates], siteId);
    // the course shows the warnings, as the activity can't be opened
    if (courseId && !activity) await CoreCourseSync.keepSyncWarnings(courseId, result.warnings.splice(0), siteId);
    await this.setSyncTime(contextId, siteId);
    return result;
  }

  /**
   * Sends the results one after the other, in the order in which they were made.
   *
   * @param id The activity's own id, if the site lists it.
   * @param arrived What the site has already.
   * @param states What is sent after the results.
   */
  protected async syncStatements(
    id: number | undefined,
    rows: CoreXAPIStatementsDBRecord[],
    siteId: string,
    result: CoreCourseModuleSyncResult,
    { ids, lastAttempt }: ArrivedResults,
    states: CoreXAPIStateDBRecord[],
  ): Promise<void> {
    try {
      for (const row of rows) {
        const change = { ...RESULTS, siteId, key: { id: row.id } };
        // `ids` holds ids of rows on the device, not ids that the site has given.
        const isOnSite = ids.includes(row.id);
        // Repeated before each result, as the site gives each arriving attempt a date that is
        // later than that of the states still waiting here.
        await CoreXAPIOffline.dateStatesAnew(states, siteId);
        // Noted before the request, since a lost answer leaves open whether the site took the
        // results. The number grows with each whole result sent: if it starts at 4, two whole rows
        // are noted with 4 and 5, while a row that isn't whole leaves it as it is.
        if (!isOnSite) await CoreXAPIOffline.noteSentStatements(row.id, siteId, lastAttempt);
        // Rows that have arrived go through here, too, but their callback returns at once: they
        // are dealt with like sent ones without being posted twice.
        await this.sendStoredChange(result, row.extra ?? '', change, async ({ component, statements }) => {
          if (isOnSite) return;
          await CoreXAPI.postStatementsOnline(component, statements, siteId);
          if (findWhole(statements)) lastAttempt++;
        });
      }
    } finally {
      // In `finally`, because earlier rows may have arrived although a later one failed. Errors
      // are ignored here so that they don't replace that failure.
      if (result.updated && id)
        await CoreUtils.ignoreErrors(AddonModH5PActivity.invalidateUserAttempts(id, undefined, siteId));
    }
  }

  /**
   * Outdated rows are handed in as well: they go through sendStoredChange like the others, and the
   * callback refuses them.
   */
  protected async syncStates(
    contextId: number,
    rows: CoreXAPIStateDBRecord[],
    siteId: string,
    result: CoreCourseModuleSyncResult,
    outdated: Outdated,
  ): Promise<void> {
    if (!rows.length) return;

    // Agent and IRI are the same for all states of the activity, so they are made once, before the
    // rows are sent side by side.
    const agent = JSON.stringify(CoreXAPIAgent.createFromSite(await CoreSites.getSite(siteId)).getData());
    const iri = await CoreXAPIIRI.generate(contextId, 'activity', siteId);
    await Promise.all(
      rows.map(async (row) => {
        const { component, itemid, stateid, registration } = row;
        // The key leaves out the time of change, so it still fits when the state has been saved
        // again since the rows were read.
        const change = { siteId, table: CORE_XAPI_STATES_TABLE, key: keyOf(row) };
        if (!outdated.has(versionOf(row))) await CoreXAPIOffline.dateStatesAnew([row], siteId);
        try {
          await this.sendStoredChange<CoreXAPIStateDBRecord>(result, row.extra ?? '', change, async (state) => {
            // Looks at the state that is handed in now, not at `row`. If the row with time 5000
            // was outdated but was saved again at 9000, its version differs, and the newer state
            // is sent.
            if (outdated.has(versionOf(state))) throw changedOnSite('core.warningofflinedatadeletedreason');
            const options = { registration, siteId };
            // The marker STATE_DELETED stands for a deletion that waits. A post that the site
            // answers with a false value is turned into an error, so that the row doesn't count as
            // sent.
            if (state.statedata === STATE_DELETED)
              await CoreXAPI.deleteStateOnline(component, iri, agent, stateid, options);
            else if (
              state.statedata &&
              !(await CoreXAPI.postStateOnline(component, iri, agent, stateid, state.statedata, options))
            )
              throw new StateNotKept('');
          });
        } catch (error) {
          // Caught for each row, so that one state that wasn't kept doesn't fail the sync. Other
          // errors go on to the caller.
          if (!(error instanceof StateNotKept)) throw error;
          this.logger.warn(`The site has not kept the state of '${itemid}'. It stays on the device.`);
        }
      }),
    );
  }

  private getWaiting(
    contextId: number,
    siteId?: string,
  ): Promise<[CoreXAPIStatementsDBRecord[], CoreXAPIStateDBRecord[]]> {
    return Promise.all([
      CoreXAPIOffline.getContextStatements(contextId, siteId),
      CoreXAPIOffline.getItemStates(contextId, siteId),
    ]);
  }

  private async syncAllOfSite(siteId: string, force: boolean): Promise<void> {
    // Has to come before the rows are read: it adds to the same waiting rows, which this sync
    // would otherwise miss.
    await AddonModH5PActivityPlayback.recover(siteId);
    const [statements, states] = await Promise.all([
      CoreXAPIOffline.getAllStatements(siteId),
      CoreXAPIOffline.getAllStates(siteId),
    ]);
    // Results name the activity by `contextid`, states by `itemid`, with the same ids. Results of
    // 12 and 12 and states of 12 and 15 give two syncs, for 12 and 15.
    const contextIds = new Set([
      ...statements.map(({ contextid }) => contextid),
      ...states.map(({ itemid }) => itemid),
    ]);
    // One activity that fails rejects the whole call, but the syncs of the others have been
    // started and run on.
    await Promise.all(
      [...contextIds].map(async (contextId) => {
        const result = await (force
          ? this.syncActivity(contextId, siteId)
          : this.syncActivityIfNeeded(contextId, siteId));
        // the activity shows them when it is opened
        if (result) await this.keepSyncWarnings(contextId, result.warnings, siteId);
        if (result?.updated)
          CoreEvents.trigger(ADDON_MOD_H5PACTIVITY_AUTO_SYNCED, { contextId, warnings: result.warnings }, siteId);
      }),
    );
  }

  /**
   * Answers nothing when the site doesn't list it: whether it is gone or only hidden shows when it gets the results.
   */
  private async findActivity(
    courseId: number,
    contextId: number,
    siteId: string,
  ): Promise<AddonModH5PActivityData | undefined> {
    try {
      return await AddonModH5PActivity.getH5PActivityByContextId(courseId, contextId, { siteId });
    } catch (error) {
      // Other errors, such as a lost connection, are passed on: going on without the activity
      // would skip the questions about outdated states and arrived results.
      if (isModuleNotFound(error) || CoreUtils.isWebServiceError(error)) return undefined;
      throw error;
    }
  }

  /**
   * A state is outdated if the last attempt is as new or newer, or if the site has states since it
   * was made. With a last attempt at 2000, a state of 1500 or 2000 is outdated without a further
   * request; for one of 2500 the site is asked for states since 2500.
   */
  private async findOutdated(
    { id, context, coursemodule }: AddonModH5PActivityData,
    rows: CoreXAPIStateDBRecord[],
    siteId: string,
  ): Promise<Outdated> {
    if (!rows.length) return new Set();
    // Only the network will do, as a stored answer could lack an attempt that was made elsewhere.
    const options = { cmId: coursemodule, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId };
    const user = await AddonModH5PActivity.getUserAttempts(id, options).catch((error: unknown) => {
      if (CoreUtils.isWebServiceError(error)) return undefined; // the user may not see them
      throw error;
    });
    // The last entry counts as the newest attempt. Without attempts, or if they may not be seen,
    // the states on the site alone decide.
    const lastAttempt = user?.attempts.at(-1);
    const outdated = await Promise.all(
      rows.map(async (row) => {
        if (lastAttempt && row.timecreated <= lastAttempt.timecreated) return true;
        const { component, registration, timecreated } = row;
        return (
          (
            await askSite(() =>
              CoreXAPI.getStatesSince(component, context, { registration, since: timecreated, siteId }),
            )
          ).length > 0
        );
      }),
    );
    // Promise.all keeps the order of the rows, so the index fits.
    return new Set(rows.filter((_, index) => outdated[index]).map(versionOf));
  }
}

/**
 * Signals within syncStates that a state has to stay on the device.
 */
class StateNotKept extends CoreError {}

/**
 * The four fields by which a stored state is found, whatever it contains.
 */
const keyOf = ({ component, itemid, stateid, registration }: CoreXAPIStateDBRecord) => ({
  component,
  itemid,
  stateid,
  registration,
});

/**
 * Key and time of change as one text, because a Set compares objects by identity and would not
 * find an equal one.
 */
const versionOf = (state: CoreXAPIStateDBRecord): string => JSON.stringify([keyOf(state), state.timemodified]);

export const AddonModH5PActivitySync = makeSingletonProxy(AddonModH5PActivitySyncProvider);

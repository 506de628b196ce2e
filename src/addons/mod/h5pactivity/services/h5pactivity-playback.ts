import { Injectable } from '@angular/core';
import { beginSending } from '@/core/classes/arrived';
import { CoreH5P } from '@/core/features/h5p/services/h5p';
import { STATE_DELETED } from '@/core/features/xapi/constants';
import { CoreXAPIOffline } from '@/core/features/xapi/services/offline';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import { CorePackageResults, type CorePackageSource } from '@/core/services/package-results';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { makeSingletonProxy } from '@/core/singletons';
import type { Commit } from '@/device/content-frame/messages';
import { type AddonModH5PActivityMessage, getContextId, isH5PEventForApp } from '../classes/messages';
import type { AddonModH5PActivityData } from '../types';
import { ADDON_MOD_H5PACTIVITY_PLAYING_TABLE as TABLE, type AddonModH5PActivityPlayingRow } from './database';

/**
 * Keeps what people do in contents from the moment on at which the content says it, and brings back what was left when
 * the app ended. All contents of an account are one package, as they share their libraries.
 */
@Injectable({ providedIn: 'root' })
export class AddonModH5PActivityPlaybackProvider {
  /** How often each activity is open, by account and context. */
  private readonly playing = new Map<string, number>();

  /** Remembers that a content may hold something from now on. */
  async begin({ context, name }: AddonModH5PActivityData, courseId: number, siteId: string): Promise<void> {
    const key = keyOf(siteId, context);
    this.playing.set(key, (this.playing.get(key) ?? 0) + 1);
    const db = await CoreSites.getSiteDb(siteId);
    await db.insertRecord<AddonModH5PActivityPlayingRow>(TABLE, { contextid: context, courseid: courseId, name });
  }

  /** To be called when the last words of a content have come. */
  async end({ context }: AddonModH5PActivityData, siteId: string): Promise<void> {
    const key = keyOf(siteId, context);
    const players = (this.playing.get(key) ?? 0) - 1;
    if (players > 0) return void this.playing.set(key, players);
    this.playing.delete(key);
    await CorePackageResults.whenDealtWith();
    const db = await CoreSites.getSiteDb(siteId);
    // what could not be brought back before the content was opened is still to be
    if (await CorePackageResults.hasLeft(sourceOf(siteId))) return;
    // asked last, as somebody may open it again at this moment
    if (!this.playing.has(key)) await db.deleteRecords(TABLE, { contextid: context });
  }

  /**
   * Takes what a content says. Resolved when the device keeps it.
   *
   * @param isLeft Whether it is from before the content was opened.
   */
  async take(
    commit: Commit,
    isLeft: boolean,
    siteId: string,
    handle: (message: unknown) => Promise<void>,
  ): Promise<void> {
    if (isLeft) await CorePackageResults.keep(sourceOf(siteId), commit);
    else await CorePackageResults.take(sourceOf(siteId), commit, () => handle(commit.results));
  }

  /** Puts what was left when the app ended to what waits. Never fails: then it stays for the next time. */
  async recover(siteId: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const rows = await db.getAllRecords<AddonModH5PActivityPlayingRow>(TABLE);
    const interrupted = rows.filter(({ contextid }) => !this.playing.has(keyOf(siteId, contextid)));
    if (!interrupted.length) return;
    const folder = CoreH5P.h5pCore.h5pFS.getExternalH5PFolderPath(siteId);
    const isComplete = await CorePackageResults.recover(sourceOf(siteId), folder, async (left) => {
      for (const { results, time } of left) {
        const activity = rows.find(({ contextid }) => contextid === getMessageContext(results));
        if (activity && isH5PEventForApp(results)) await restore(results, time, activity, siteId);
      }
    });
    if (isComplete)
      await db.deleteRecordsList(
        TABLE,
        'contextid',
        interrupted.map(({ contextid }) => contextid),
      );
  }
}

export const AddonModH5PActivityPlayback = makeSingletonProxy(AddonModH5PActivityPlaybackProvider);

const keyOf = (siteId: string, contextId: number): string => `${siteId}#${contextId}`;
const sourceOf = (siteId: string): CorePackageSource => ({ siteId, name: 'h5p' });

const getMessageContext = (message: unknown): number | undefined => {
  if (!isH5PEventForApp(message)) return undefined;
  return getContextId(message.activityId ?? message.statements?.[0]?.object?.id);
};

/** @param time In milliseconds, by the clock of the device. */
async function restore(
  { action, component, stateId = '', stateData, statements }: AddonModH5PActivityMessage,
  time: number,
  { contextid, courseid, name }: AddonModH5PActivityPlayingRow,
  siteId: string,
): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  const age = Date.now() - time;
  const options = { courseId: courseid, extra: name, siteId };
  if (action === 'xapi_post_statement' && statements && CoreXAPI.canPostStatementsInSite(site)) {
    await CoreXAPIOffline.deleteStates(component, { itemId: contextid, siteId }); // the next attempt begins anew
    const text = JSON.stringify(statements);
    const waiting = await CoreXAPIOffline.getContextStatements(contextid, siteId);
    if (waiting.some((row) => row.statements === text)) return;
    // the site may have them already
    const sent = await beginSending(null, siteId);
    sent.since -= Math.ceil(age / 1000);
    await CoreXAPIOffline.saveStatements(contextid, component, text, options, sent);
  } else if (action === 'xapi_delete_state' || stateData !== undefined) {
    const madeAt = CoreSiteClock.now(site) - age;
    await CoreXAPIOffline.saveState(component, contextid, stateId, stateData ?? STATE_DELETED, { ...options, madeAt });
  }
}

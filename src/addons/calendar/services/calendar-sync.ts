import { Injectable } from '@angular/core';
import { askSite, beginSending, CLOCK_ERROR, hasSameLine } from '@/core/classes/arrived';
import { changedOnSite } from '@/core/classes/errors/changed-on-site';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSyncBlockedError } from '@/core/classes/errors/sync-blocked-error';
import { CoreSyncBaseProvider } from '@/core/classes/sync-base';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_CALENDAR_AUTO_SYNCED,
  ADDON_CALENDAR_COMPONENT,
  ADDON_CALENDAR_MANUAL_SYNCED,
  ADDON_CALENDAR_SYNC_ID,
  ADDON_CALENDAR_SYNC_INTERVAL,
} from '../constants';
import type { AddonCalendarEvent, AddonCalendarSyncResult } from '../types';
import { AddonCalendar } from './calendar';
import { AddonCalendarHelper } from './calendar-helper';
import { AddonCalendarOffline, getStarts, getWaitingChanges, toSentEvent } from './calendar-offline';
import {
  ADDON_CALENDAR_DELETED_EVENTS_TABLE,
  ADDON_CALENDAR_OFFLINE_EVENTS_TABLE,
  type AddonCalendarOfflineDeletedEvent,
  type AddonCalendarOfflineEvent,
} from './database';

const SYNC_ID = ADDON_CALENDAR_SYNC_ID;

/** Something that was done to an event. */
interface Change {
  event?: AddonCalendarOfflineEvent;
  deletion?: AddonCalendarOfflineDeletedEvent;
  /** The id of the event's series, or its own. */
  seriesId: number;
  /** Whether the same event was changed again since. */
  isEarlier?: boolean;
  /** In milliseconds. */
  time: number;
}

/** Sends what was done to events without the site. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarSyncProvider extends CoreSyncBaseProvider<AddonCalendarSyncResult> {
  static readonly AUTO_SYNCED = ADDON_CALENDAR_AUTO_SYNCED;
  static readonly MANUAL_SYNCED = ADDON_CALENDAR_MANUAL_SYNCED;
  static readonly SYNC_ID = SYNC_ID;

  override syncInterval = ADDON_CALENDAR_SYNC_INTERVAL;
  protected override componentTranslatableString = 'addon.calendar.calendarevent';

  constructor() {
    super('AddonCalendarSync');
  }

  /** @param force Whether to sync also what was synced a moment ago. */
  async syncAllEvents(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all calendar events', (id) => this.syncAllEventsFunc(force, id), siteId);
  }

  async syncEventsIfNeeded(siteId?: string): Promise<AddonCalendarSyncResult | undefined> {
    return (await this.isSyncNeeded(SYNC_ID, siteId)) ? this.syncEvents(siteId) : undefined;
  }

  async syncEvents(siteId = CoreSites.getCurrentSiteId()): Promise<AddonCalendarSyncResult> {
    return this.startSync(SYNC_ID, siteId, () => this.performSyncEvents(siteId));
  }

  protected async syncAllEventsFunc(force: boolean, siteId: string): Promise<void> {
    const result = await (force ? this.syncEvents(siteId) : this.syncEventsIfNeeded(siteId));
    if (!result?.updated) return;
    await this.keepSyncWarnings(SYNC_ID, result.warnings, siteId); // the calendar shows them when it is opened
    CoreEvents.trigger(ADDON_CALENDAR_AUTO_SYNCED, result, siteId);
  }

  protected async performSyncEvents(siteId: string): Promise<AddonCalendarSyncResult> {
    const result: AddonCalendarSyncResult = {
      warnings: [],
      events: [],
      offlineIdMap: {},
      deleted: [],
      toinvalidate: [],
      updated: false,
    };
    const all = await this.getWaiting(siteId);
    if (all.length) {
      if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
      try {
        await this.waitForChanges(
          SYNC_ID,
          result,
          all.map((changes) => this.sendInOrder(changes, result, siteId)),
          siteId,
        );
      } catch (error) {
        // Events that were sent before the failure are no longer stored as waiting. Without this, they would vanish
        // from the screen until the next refresh.
        if (result.updated) {
          await this.refreshViews(result, siteId);
          CoreEvents.trigger(ADDON_CALENDAR_AUTO_SYNCED, result, siteId);
        }
        throw error;
      }
      if (result.updated) await this.refreshViews(result, siteId);
    }
    await CoreUtils.ignoreErrors(this.setSyncTime(SYNC_ID, siteId));
    return result;
  }

  /**
   * What waits, by series, and in the order in which it was done there: a change may be for the whole series, and take the
   * place of those before. What is deleted later needn't be changed.
   */
  private async getWaiting(siteId: string): Promise<Change[][]> {
    const [events, deletions] = await Promise.all([
      AddonCalendarOffline.getAllEditedEvents(siteId),
      AddonCalendarOffline.getAllDeletedEvents(siteId),
    ]);
    const series = new Map<number, Change[]>();
    const add = (change: Change): void =>
      void series.set(change.seriesId, [...(series.get(change.seriesId) ?? []), change]);
    for (const changes of events.map(getWaitingChanges)) {
      for (const event of changes) {
        const isEarlier = event !== changes.at(-1);
        add({ event, isEarlier, time: event.timecreated, seriesId: event.repeatid || event.id });
      }
    }
    for (const deletion of deletions) {
      const stored = await AddonCalendar.getEventFromLocalDb(deletion.id, siteId).catch(() => undefined);
      add({ deletion, time: deletion.timemodified, seriesId: stored?.repeatid || deletion.id });
    }
    return Array.from(series.values(), (changes) => {
      const isForSeries = (id: number) => changes.some(({ event }) => event?.id === id && event.repeateditall);
      const isNeeded = ({ event }: Change): boolean =>
        !event ||
        !changes.some(({ deletion }) => deletion?.repeat || (deletion?.id === event.id && !isForSeries(event.id)));
      return changes.filter(isNeeded).sort((first, second) => first.time - second.time);
    });
  }

  /** Rejects at the first one that doesn't arrive. */
  private async sendInOrder(changes: Change[], result: AddonCalendarSyncResult, siteId: string): Promise<void> {
    for (const { event, deletion, seriesId, isEarlier } of changes) {
      if ([seriesId, (event ?? deletion)!.id].some((id) => CoreSync.holdsUp(ADDON_CALENDAR_COMPONENT, id, siteId))) {
        throw new CoreSyncBlockedError(Translate.instant('core.errorsyncblocked', { $a: this.componentTranslate }));
      }
      if (deletion) await this.sendDeletion(deletion, result, siteId);
      else if (event && isEarlier) await this.sendEarlierChange(event, result, siteId);
      else if (event) await this.sendEvent(event, result, siteId);
    }
  }

  private async sendDeletion(
    { id, name }: AddonCalendarOfflineDeletedEvent,
    result: AddonCalendarSyncResult,
    siteId: string,
  ): Promise<void> {
    const stored = await AddonCalendar.getEventFromLocalDb(id, siteId).catch(() => undefined);
    await this.sendStoredChange<AddonCalendarOfflineDeletedEvent>(
      result,
      name,
      { siteId, table: ADDON_CALENDAR_DELETED_EVENTS_TABLE, key: { id } },
      async ({ repeat, timemodified }) => {
        const series = repeat && stored?.repeatid;
        const others = series ? await AddonCalendar.getLocalEventsByRepeatIdFromLocalDb(series, siteId) : [];
        const ids = new Set([id, ...others.map((other) => other.id)]);
        const newer = await Promise.all(Array.from(ids, (one) => getNewerVersion(one, timemodified, siteId)));
        if (newer.some(Boolean)) throw changedOnSite('core.warningofflinedatadeletedreason');
        await AddonCalendar.deleteEventOnline(id, !!repeat, siteId, stored);
        result.deleted.push(id);
        if (stored) {
          const { repeatid, timestart, timeduration, eventcount } = stored;
          const repeated = (repeat && eventcount) || 1;
          result.toinvalidate.push({ id, repeatid, timestart, timeduration, repeated, deleted: true });
        }
      },
    );
  }

  private async sendEvent(
    event: AddonCalendarOfflineEvent,
    result: AddonCalendarSyncResult,
    siteId: string,
  ): Promise<void> {
    const { id, name } = event;
    if (id < 0) await AddonCalendarOffline.noteSent(id, await beginSending(toSentEvent(event), siteId), siteId);
    const isDone = await this.sendStoredChange<AddonCalendarOfflineEvent>(
      result,
      name,
      {
        siteId,
        table: ADDON_CALENDAR_OFFLINE_EVENTS_TABLE,
        key: { id },
        getTexts: textsOf,
      },
      (record) => this.submit(record, result, siteId),
    );
    // the site has refused the event, so the device must not remind of it
    if (id < 0 && isDone && !result.offlineIdMap[id]) await AddonCalendar.deleteLocalEvent(id, siteId);
  }

  private async sendEarlierChange(
    event: AddonCalendarOfflineEvent,
    result: AddonCalendarSyncResult,
    siteId: string,
  ): Promise<void> {
    await this.sendChange(
      result,
      event.name,
      () => this.submit(event, result, siteId),
      () => AddonCalendarOffline.forgetEarlierChange(event, siteId),
      { siteId, texts: textsOf(event) },
    );
  }

  private async submit(
    stored: AddonCalendarOfflineEvent,
    result: AddonCalendarSyncResult,
    siteId: string,
  ): Promise<void> {
    const event = stored.id < 0 ? stored : await AddonCalendar.restoreTexts(stored, siteId);
    if (await hasNewerVersion(event, siteId)) throw changedOnSite('core.warningofflinedatadeletedreason');
    const { description, sent, starts, ...record } = { ...event, earlier: null };
    const { id } = record;
    const data = { ...record, description: { text: description ?? '', format: 1, itemid: 0 } };
    const knownId = result.offlineIdMap[id] ?? id;
    const saved = await (knownId < 0
      ? AddonCalendar.submitWaitingEvent({ ...record, sent }, data, siteId)
      : AddonCalendar.submitEventOnline(knownId, data, siteId, getStarts({ starts })));
    result.events.push(saved);
    if (id < 0) result.offlineIdMap[id] = saved.id;
    const repeated = record.repeat ? record.repeats : record.repeateditall && saved.repeatid ? saved.eventcount : 1;
    const { repeatid, timestart, timeduration } = saved;
    result.toinvalidate.push({ id: saved.id, repeatid, timestart, timeduration, repeated: repeated || 1 });
  }

  /**
   * Reads the views with the changed events again. Deleted events are removed from the device only after that, as they
   * tell which days their series covers.
   */
  private async refreshViews({ toinvalidate, deleted }: AddonCalendarSyncResult, siteId: string): Promise<void> {
    await CoreUtils.ignoreErrors(AddonCalendar.invalidateEventsList(siteId));
    await CoreUtils.ignoreErrors(AddonCalendarHelper.refreshAfterChangeEvents(toinvalidate, siteId));
    await forgetEvents(
      deleted.map((id) => toinvalidate.find((event) => event.id === id) ?? { id, repeated: 1 }),
      siteId,
    );
  }
}

export const AddonCalendarSync = makeSingletonProxy(AddonCalendarSyncProvider);

const textsOf = ({
  name,
  description,
  location,
}: Pick<AddonCalendarOfflineEvent, 'name' | 'description' | 'location'>) => [name, description, location];

/**
 * Whether somebody has changed an event on the site after it was changed here, or any of the series if all of them were.
 * What this device has sent of the series since doesn't count.
 */
async function hasNewerVersion(change: AddonCalendarOfflineEvent, siteId: string): Promise<boolean> {
  const { id, repeatid, repeateditall, timecreated, timestart } = change;
  const starts: Record<number, number> = { ...(repeatid && repeateditall && getStarts(change)), [id]: timestart };
  const checks = Object.entries(starts).map(async ([other, start]) => {
    if (!(await getNewerVersion(Number(other), timecreated, siteId))) return false;
    // an earlier attempt to send the change may have arrived
    const event = await AddonCalendar.getWrittenEvent(Number(other), siteId);
    const hasArrived =
      textsOf(change).every((text, index) => hasSameLine(textsOf(event)[index] ?? '', text ?? '')) &&
      Math.floor(start / 60) === Math.floor(event.timestart / 60);
    return !hasArrived;
  });
  return (await Promise.all(checks)).includes(true);
}

/**
 * What the site has of an event, if somebody else has changed it after something was done to it here.
 *
 * @param doneAt In milliseconds by the clock of the device.
 */
async function getNewerVersion(id: number, doneAt: number, siteId: string): Promise<AddonCalendarEvent | undefined> {
  if (id < 0) return undefined;
  const [event] = await askSite(async () => [await AddonCalendar.getEventById(id, siteId, true)]);
  if (!event) return undefined;
  const stored = await AddonCalendar.getEventFromLocalDb(id, siteId).catch(() => undefined);
  const since = (doneAt - Date.now() + CoreSiteClock.now(await CoreSites.getSite(siteId))) / 1000;
  return event.timemodified - CLOCK_ERROR > Math.max(since, stored?.timesaved ?? 0) ? event : undefined;
}

/** Forgets events that are deleted, and of whole series all events. */
export async function forgetEvents(
  events: { id: number; repeatid?: number | null; repeated: number }[],
  siteId?: string,
): Promise<void> {
  await CoreUtils.allPromisesIgnoringErrors(
    events.map(async ({ id, repeatid, repeated }) => {
      const series =
        repeated > 1 && repeatid ? await AddonCalendar.getLocalEventsByRepeatIdFromLocalDb(repeatid, siteId) : [];
      await Promise.all(
        [id, ...series.map((event) => event.id)].map((eventId) => AddonCalendar.deleteLocalEvent(eventId, siteId)),
      );
    }),
  );
}

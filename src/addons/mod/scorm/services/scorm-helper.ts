import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { AddonModScormMode } from '../constants';
import type {
  AddonModScormAttemptCount,
  AddonModScormAttemptRef,
  AddonModScormDataMap,
  AddonModScormRecord,
  AddonModScormScoState,
  AddonModScormTocEntry,
  AddonModScormUserDataMap,
  AddonModScormUserDataOptions,
} from '../types';
import { AddonModScorm } from './scorm';
import { AddonModScormOffline } from './scorm-offline';

/** What the site and the device make of other values. It is never copied. */
const DERIVED = [
  'status',
  'score_raw',
  'total_time',
  'session_time',
  'student_id',
  'student_name',
  'credit',
  'mode',
  'entry',
];

interface TocOptions extends Pick<AddonModScormUserDataOptions, 'organization' | 'offline' | 'cmId' | 'siteId'> {
  /** What parts are called that have no title: many packages with only one don't give it any. */
  name?: string;
}

/** What the activity's page and the player have in common. */
@Injectable({ providedIn: 'root' })
export class AddonModScormHelperProvider {
  /** Asks the user before a big package is downloaded. Rejects when the user declines. */
  async confirmDownload(scorm: AddonModScormRecord, isOutdated?: boolean): Promise<void> {
    if (!(await AddonModScorm.shouldDownloadMainFile(scorm, isOutdated))) return;
    scorm.packagesize ||= await AddonModScorm.calculateScormSize(scorm);
    await CoreDomUtils.confirmDownloadSize({ size: scorm.packagesize, total: true });
  }

  // Attempts.

  async determineAttemptToContinue(
    scorm: AddonModScormRecord,
    attempts: AddonModScormAttemptCount,
    siteId?: string,
  ): Promise<AddonModScormAttemptRef> {
    const num = attempts.online.at(-1);
    if (num === undefined) return this.getLastBeforeMax(scorm, attempts);
    const offline = attempts.offline.includes(num);
    const isIncomplete = await AddonModScorm.isAttemptIncomplete(scorm.id, num, {
      offline,
      cmId: scorm.coursemodule,
      siteId,
    });
    return isIncomplete ? { num, offline } : this.getLastBeforeMax(scorm, attempts);
  }

  getLastBeforeMax(
    { maxattempt }: AddonModScormRecord,
    { lastAttempt, offline }: AddonModScormAttemptCount,
  ): AddonModScormAttemptRef {
    return maxattempt && lastAttempt.num > maxattempt
      ? { num: maxattempt, offline: offline.includes(maxattempt) }
      : { ...lastAttempt };
  }

  /** Begins an attempt on the device. What the site says of its parts is taken from an earlier one. */
  async createOfflineAttempt(
    scorm: AddonModScormRecord,
    newAttempt: number,
    lastOnline: number,
    siteId?: string,
  ): Promise<void> {
    const options = { cmId: scorm.coursemodule, siteId };
    const data = await this.searchOnlineAttemptUserData(scorm.id, lastOnline, options).catch(() => {
      throw creationError();
    });
    await AddonModScormOffline.createNewAttempt(
      scorm,
      newAttempt,
      mapUserData(data, (name) => !name.includes('.') && !DERIVED.includes(name)),
      undefined,
      siteId,
    );
  }

  /** Copies an attempt to the device, to go on with it there. What the device has of it stays. */
  async convertAttemptToOffline(scorm: AddonModScormRecord, attempt: number, siteId?: string): Promise<void> {
    const online = await AddonModScorm.getScormUserData(scorm.id, attempt, { cmId: scorm.coursemodule, siteId }).catch(
      () => {
        throw creationError();
      },
    );
    const stored = await AddonModScormOffline.getScormUserData(scorm.id, attempt, undefined, siteId).catch(
      (): AddonModScormUserDataMap => ({}),
    );
    const isMissing = (name: string, scoId: number): boolean =>
      !(scoId in stored) || !Object.hasOwn(stored[scoId].userdata, name);
    const copy = mapUserData(online, (name, scoId) => !DERIVED.includes(name) && isMissing(name, scoId));
    await AddonModScormOffline.createNewAttempt(scorm, attempt, copy, online, siteId);
  }

  /** The data of an attempt, or of the nearest one before it of which there are any. */
  async searchOnlineAttemptUserData(
    scormId: number,
    attempt: number,
    options?: AddonModScormUserDataOptions,
  ): Promise<AddonModScormUserDataMap> {
    try {
      return await AddonModScorm.getScormUserData(scormId, attempt, options);
    } catch (error) {
      if (attempt <= 0) throw error;
      return this.searchOnlineAttemptUserData(scormId, attempt - 1, options).catch(() => {
        throw error;
      });
    }
  }

  // The table of contents.

  /** All entries in the order in which they are read. */
  async getToc(
    scormId: number,
    attempt: number,
    isIncomplete: boolean,
    options?: TocOptions,
  ): Promise<AddonModScormTocEntry[]> {
    const toc = AddonModScorm.formatTocToArray(await AddonModScorm.getOrganizationToc(scormId, attempt, options));
    for (const entry of toc) entry.icon = AddonModScorm.getScoStatusIcon(entry, isIncomplete);
    const untitled = toc.filter(({ title }) => !title?.trim());
    const parts = untitled.filter(({ launch }) => launch);
    parts.forEach(
      (part, index) => (part.title = [options?.name, parts.length > 1 && index + 1].filter(Boolean).join(' ')),
    );
    return toc.filter((entry) => entry.launch || !untitled.includes(entry)); // headings without a title are left out
  }

  /** What is to be opened first. */
  async getFirstSco<T extends AddonModScormScoState = AddonModScormTocEntry>(
    scormId: number,
    attempt: number,
    options: TocOptions & { toc?: T[]; mode?: string } = {},
  ): Promise<T | undefined> {
    const isNormal = (options.mode ?? AddonModScormMode.NORMAL) === AddonModScormMode.NORMAL;
    const scos = options.toc?.length
      ? options.toc
      : ((await AddonModScorm.getScosWithData(scormId, attempt, options)) as T[]);
    return scos.find((sco) => canLaunch(sco) && (!isNormal || AddonModScorm.isStatusIncomplete(sco.status))) ?? scos[0];
  }

  getScoFromToc(toc: AddonModScormTocEntry[], scoId: number): AddonModScormTocEntry | undefined {
    return toc[findIndex(toc, scoId)];
  }

  getNextScoFromToc(toc: AddonModScormTocEntry[], scoId: number): AddonModScormTocEntry | undefined {
    return toc.slice(findIndex(toc, scoId) + 1).find(canLaunch);
  }

  getPreviousScoFromToc(toc: AddonModScormTocEntry[], scoId: number): AddonModScormTocEntry | undefined {
    return toc.slice(0, Math.max(0, findIndex(toc, scoId))).findLast(canLaunch);
  }
}

export const AddonModScormHelper = makeSingletonProxy(AddonModScormHelperProvider);

/** Whether an entry can be opened now. */
export const canLaunch = ({ isvisible, prereq, launch }: AddonModScormScoState): boolean =>
  !!isvisible && !!prereq && !!launch;

const findIndex = (toc: AddonModScormTocEntry[], scoId: number): number =>
  toc.findIndex(({ id }) => Number(id) === Number(scoId));

const creationError = (): CoreError => new CoreError(Translate.instant('addon.mod_scorm.errorcreateofflineattempt'));

/** A copy with only those stored values that are wanted. */
function mapUserData(
  data: AddonModScormUserDataMap,
  isWanted: (name: string, scoId: number) => boolean,
): AddonModScormUserDataMap {
  const copy = CoreUtils.clone(data);
  for (const sco of Object.values(copy)) {
    sco.userdata = Object.fromEntries(
      Object.entries(sco.userdata).filter(([name]) => isWanted(name, sco.scoid)),
    ) as AddonModScormDataMap;
  }
  return copy;
}

import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import type { AddonModScormUserDataMap } from '../../types';
import { AddonModScorm } from '../scorm';
import { AddonModScormOffline } from '../scorm-offline';
import { isCopy, isFromDevice, snapshotEquals } from './snapshots';

interface OfflineAttemptData {
  incomplete: boolean;
  /** In seconds. */
  timecreated?: number;
}

/**
 * Finds places for the attempts on the device whose numbers the site has as well. Those that the site has not touched
 * since go on under their number. The others come after the attempts of the site.
 */
export class AddonModScormCollisions {
  private readonly warnings: string[] = [];
  /** Attempts that come right after those of the site. */
  private readonly newAttempts: number[] = [];
  /** Attempts that come after all others, as they are younger than those. */
  private readonly lastAttempts: { attempt: number; timecreated: number }[] = [];

  /**
   * @param lastOnline Number of the last attempt on the site.
   * @param offline Numbers of the attempts on the device.
   */
  constructor(
    private readonly scormId: number,
    private readonly cmId: number,
    private readonly lastOnline: number,
    private readonly offline: number[],
    private readonly siteId: string,
  ) {}

  /** Answers what the user should know. */
  async treat(collisions: number[]): Promise<string[]> {
    const lastOffline = Math.max(...this.offline);
    const lastOfflineData = await this.getOfflineAttemptData(lastOffline);
    await Promise.all(
      collisions.map(async (attempt) => {
        if (!(await this.canKeepNumber(attempt))) await this.addToNewOrDelete(attempt, lastOffline, lastOfflineData);
      }),
    );
    await this.moveNewAttempts(Math.max(...collisions));
    await this.createNewAttemptsAtEnd(Math.max(lastOffline, this.lastOnline) + this.newAttempts.length);
    return this.warnings;
  }

  /** Whether an attempt can go on as it is, or is not needed any more. */
  private async canKeepNumber(attempt: number): Promise<boolean> {
    const { scormId, siteId } = this;
    const [tracks, sent, snapshot] = await Promise.all([
      AddonModScormOffline.getScormStoredData(scormId, attempt, false, false, siteId),
      AddonModScormOffline.getSent(scormId, attempt, siteId),
      AddonModScormOffline.getAttemptSnapshot(scormId, attempt, siteId),
    ]);
    const isSent =
      tracks.some(({ synced }) => synced) && !tracks.some(({ synced, element }) => !synced && element.includes('.'));
    if (isSent || (snapshot && isCopy(tracks, sent, snapshot))) {
      // the site has all values of this attempt
      await CoreUtils.ignoreErrors(AddonModScormOffline.deleteAttempt(scormId, attempt, siteId));
      return true;
    }

    const data = await this.getOnlineData(attempt);
    const isKnown = !!snapshot && Object.keys(snapshot).length > 0;
    if ((isKnown && snapshotEquals(snapshot, data)) || isFromDevice(data, tracks, sent, snapshot)) return true;
    if (isKnown || tracks.some(({ synced }) => synced)) return false;
    // nothing was known of the site's attempt, so this one has begun on the device
    this.newAttempts.push(attempt);
    return true;
  }

  private async addToNewOrDelete(
    attempt: number,
    lastOffline: number,
    { incomplete, timecreated: lastCreated = 0 }: OfflineAttemptData,
  ): Promise<void> {
    const { scormId, siteId } = this;
    const timecreated = (await AddonModScormOffline.getAttemptCreationTime(scormId, attempt, siteId)) ?? 0;
    if (attempt === lastOffline || timecreated <= lastCreated) {
      this.newAttempts.push(attempt);
    } else if (incomplete) {
      // it can't come after an attempt that is still going on
      await CoreUtils.ignoreErrors(AddonModScormOffline.deleteAttempt(scormId, attempt, siteId));
      this.warnings.push(Translate.instant('addon.mod_scorm.warningofflinedatadeleted', { number: attempt }));
    } else {
      this.lastAttempts.push({ attempt, timecreated });
    }
  }

  /** Puts the new attempts after those of the site. The attempts that stand there move up, the highest first. */
  private async moveNewAttempts(lastCollision: number): Promise<void> {
    const added = this.newAttempts.length;
    const moved: number[] = [];
    if (!added) return;
    try {
      for (const attempt of this.offline.filter((number) => number > lastCollision).sort((a, b) => b - a)) {
        await this.renumber(attempt, attempt + added);
        moved.unshift(attempt);
      }
      await this.renumberAll(
        [...this.newAttempts].sort((a, b) => a - b).map((attempt, index) => [attempt, this.lastOnline + index + 1]),
      );
    } catch (error) {
      for (const attempt of moved) await this.renumber(attempt + added, attempt);
      throw error;
    }
  }

  /** @param last The highest number in use. */
  private async createNewAttemptsAtEnd(last: number): Promise<void> {
    const sorted = [...this.lastAttempts].sort((a, b) => a.timecreated - b.timecreated || a.attempt - b.attempt);
    await CoreUtils.allPromises(sorted.map(({ attempt }, index) => this.renumber(attempt, last + index + 1)));
  }

  /** Gives attempts new numbers. If one of them fails, the others get their old numbers back. */
  private async renumberAll(changes: [from: number, to: number][]): Promise<void> {
    const results = await Promise.allSettled(changes.map(([from, to]) => this.renumber(from, to)));
    const failure = results.find((result) => result.status === 'rejected');
    if (!failure) return;
    await Promise.allSettled(
      changes.filter((_, index) => results[index].status === 'fulfilled').map(([from, to]) => this.renumber(to, from)),
    );
    throw failure.reason;
  }

  private renumber(from: number, to: number): Promise<void> {
    return AddonModScormOffline.changeAttemptNumber(this.scormId, from, to, this.siteId);
  }

  private async getOfflineAttemptData(attempt: number): Promise<OfflineAttemptData> {
    const { scormId, cmId, siteId } = this;
    const [incomplete, timecreated] = await Promise.all([
      AddonModScorm.isAttemptIncomplete(scormId, attempt, { offline: true, cmId, siteId }),
      AddonModScormOffline.getAttemptCreationTime(scormId, attempt, siteId),
    ]);
    return { incomplete, timecreated };
  }

  /** The site's data of an attempt. Those of the last attempt were read just before, so the stored answer is used. */
  private getOnlineData(attempt: number): Promise<AddonModScormUserDataMap> {
    const { scormId, cmId, siteId, lastOnline } = this;
    const readingStrategy = attempt === lastOnline ? undefined : CoreSitesReadingStrategy.ONLY_NETWORK;
    return AddonModScorm.getScormUserData(scormId, attempt, { cmId, siteId, readingStrategy });
  }
}

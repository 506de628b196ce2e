import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { beginSending, type Sent } from './arrived';

/** What the user has done: for the site or, as long as that can't be reached, for the device. */
export interface CoreChange<Answer, Version = never> {
  siteId?: string;
  /** What the site gets of a new item, to find it there again: it must not be there twice when only the answer of the site gets lost. */
  version?: Version;
  /** Whether the change can't wait on the device. */
  isOnlineOnly?: boolean;
  /** Whether it has to, for example behind something older. */
  mustWait?: boolean;
  /** Whether an older change that waits goes also when the site refuses this one. */
  dropsOlderIfRefused?: boolean;
  send(): Promise<Answer>;
  /**
   * Keeps the change on the device, in place of an older one.
   *
   * @param sent What was sent without an answer, to be kept with the change. Nothing when it was not sent, or has no `version`.
   */
  store(sent?: Sent<Version>): Promise<unknown>;
  /** Drops an older change that waits on the device: the site has something newer. */
  forget?(): Promise<unknown>;
}

/**
 * Sends a change, or keeps it on the device when it doesn't arrive. Answers what `send` does, or false when the change waits.
 * Rejects with what the site says when it refuses the change: then it isn't kept.
 */
export async function sendOrStore<Answer, Version = never>(change: CoreChange<Answer, Version>): Promise<Answer | false> {
  const { siteId, version, isOnlineOnly, mustWait, dropsOlderIfRefused } = change;
  let sent: Sent<Version> | undefined;
  if (!mustWait && (isOnlineOnly || CoreNetwork.isOnline())) {
    if (version !== undefined) sent = await beginSending(version, siteId);
    try {
      const answer = await change.send();
      await CoreUtils.ignoreErrors(change.forget?.() ?? Promise.resolve()); // what was sent must not count as failed because an older one stays
      return answer;
    } catch (error) {
      const isRefused = CoreUtils.isWebServiceError(error);
      if (isRefused && dropsOlderIfRefused) await CoreUtils.ignoreErrors(change.forget?.() ?? Promise.resolve());
      if (isRefused || isOnlineOnly) throw error;
    }
  }
  await change.store(sent);
  return false;
}

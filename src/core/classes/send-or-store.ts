import { CoreNetwork } from '@/core/services/network';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreUtils } from '@/core/services/utils';
import { beginSending, type Sent } from './arrived';
import type { CoreWaitingRow } from './waiting-row';

/**
 * Something that the user has done. It is sent to the site or, when the site can't be reached, stored on the device.
 */
export interface CoreChange<Answer, Version = never> {
  siteId: string;
  /**
   * The content of a new item as it is sent. If the item arrives and only the site's answer is lost, the next sync
   * finds it on the site by this content, and doesn't send it twice. A change without a version takes the place of older
   * ones with the same rows.
   */
  version?: Version;
  /** Whether the change can't be stored on the device. */
  isOnlineOnly?: boolean;
  /**
   * Whether the change must be stored without trying to send it, for example because an older one has to arrive first.
   */
  mustWait?: boolean;
  /** Whether an older change that waits on the device is also deleted when the site refuses this one. */
  dropsOlderIfRefused?: boolean;
  send(): Promise<Answer>;
  /**
   * Makes the rows with which the change waits on the device, in place of an older one. They are also made when the change
   * is sent, as it is kept meanwhile.
   *
   * @param sent What is sent, to be stored with the change. Absent when nothing is sent, or the change has no `version`.
   */
  rows(sent?: Sent<Version>): Promise<CoreWaitingRow | CoreWaitingRow[]>;
  /** Called before the change is left to wait. Rejects when it must not, with an error for the user. */
  checkBeforeWaiting?(): Promise<unknown>;
  /** Deletes an older change that waits on the device, as the site now has a newer one. */
  forget?(): Promise<unknown>;
}

/**
 * Sends a change, or stores it on the device when it doesn't arrive. Answers the result of `send`, or false when the
 * change was stored. When the site refuses the change, this rejects with the site's error and stores nothing. The
 * system may end the app at any time, so the device also keeps the change while it is being sent.
 */
export async function sendOrStore<Answer, Version = never>(
  change: CoreChange<Answer, Version>,
): Promise<Answer | false> {
  const { siteId, version, isOnlineOnly } = change;
  if (isOnlineOnly) return sendNow(change);
  const mustWait = change.mustWait || !CoreNetwork.isOnline();
  const sent = mustWait || version === undefined ? undefined : await beginSending(version, siteId);
  return CoreOutbox.keepWhile(
    siteId,
    async () => [await change.rows(sent)].flat(),
    async (wait) => {
      try {
        if (!mustWait) return await sendNow(change);
      } catch (error) {
        if (CoreUtils.isWebServiceError(error)) throw error;
      }
      await change.checkBeforeWaiting?.();
      await wait();
      return false;
    },
    version === undefined,
  );
}

async function sendNow<Answer, Version>(change: CoreChange<Answer, Version>): Promise<Answer> {
  // If an older change can't be deleted, this one has arrived all the same, and must not count as failed.
  const forgetOlder = () => CoreUtils.ignoreErrors(change.forget?.() ?? Promise.resolve());
  try {
    const answer = await change.send();
    await forgetOlder();
    return answer;
  } catch (error) {
    if (change.dropsOlderIfRefused && CoreUtils.isWebServiceError(error)) await forgetOlder();
    throw error;
  }
}

/** Does the same, and answers whether the change was sent. When this is false, it waits on the device. */
export async function trySending<Version = never>(change: CoreChange<unknown, Version>): Promise<boolean> {
  return (await sendOrStore(change)) !== false;
}

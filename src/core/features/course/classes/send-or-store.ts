import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';

export interface CoreCourseChange {
  send(): Promise<unknown>;
  /** Keeps the change on the device, in place of an older one. */
  store(): Promise<unknown>;
  /** Drops an older change that waits on the device: the site has decided about a newer one. */
  forget(): Promise<unknown>;
}

/**
 * Sends a change of the user, or keeps it on the device when it doesn't arrive. Answers whether it was sent.
 * Rejects with what the site says when it refuses the change: then it isn't kept.
 */
export async function sendOrStore({ send, store, forget }: CoreCourseChange): Promise<boolean> {
  if (CoreNetwork.isOnline()) {
    try {
      await send();
      await CoreUtils.ignoreErrors(forget()); // the site has it
      return true;
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) {
        await CoreUtils.ignoreErrors(forget());
        throw error;
      }
    }
  }
  await store();
  return false;
}

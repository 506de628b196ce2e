import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';

/** The longest time that sending may take, in milliseconds. */
const SENDING_TIMEOUT = 15000;

/**
 * Sends offline work before its user logs out, or before his account is removed. Later, nobody else could send it from
 * this device, which may belong to a school. Answers whether something is left. If this can't be found out, the user can
 * leave all the same.
 */
export async function sendBeforeLeaving(siteId: string): Promise<boolean> {
  const hasUnsentWork = (): Promise<boolean> => CoreUtils.ignoreErrors(CoreSites.hasUnsentWork(siteId), false);
  if (!(await hasUnsentWork())) return false;
  if (!CoreNetwork.isOnline()) return true;
  const loading = await CoreDomUtils.showModalLoading('core.sending', true);
  await Promise.race([
    CoreUtils.ignoreErrors(CoreCronDelegate.forceSyncExecution(siteId)),
    CoreUtils.wait(SENDING_TIMEOUT),
  ]);
  await loading.dismiss();
  return hasUnsentWork();
}

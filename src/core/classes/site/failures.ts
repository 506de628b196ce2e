import { CoreSiteError } from '@/core/classes/errors/site-error';
import type { CoreWSErrorData } from '@/core/classes/errors/ws-error';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import type { CoreSite } from './site';

/**
 * What the app does after an error of the site:
 * - `told`: the session needs attention, and the user is told so. Until then, a stored answer is used.
 * - `fail`: the site has refused the call, so the caller gets the error and no stored answer.
 * - `store`: as `fail`, but the site would always refuse this call, so the error is stored like an answer.
 */
export type CoreSiteReaction = 'told' | 'fail' | 'store';

/** A failed call's error as a record that can be stored, whatever was thrown. */
export function toFailure(error: unknown): CoreWSErrorData & { message: string } {
  const { message, errorcode, exception, debuginfo, backtrace } = (error ?? {}) as CoreWSErrorData;
  return {
    message: message ?? String(error),
    errorcode,
    exception,
    debuginfo: error instanceof CoreSiteError ? error.errorDetails : debuginfo,
    backtrace,
  };
}

/**
 * Whether an answer is an error of the site: a stored one, or one that the site has sent as if it were a normal answer.
 */
export function isRefusal(answer: unknown): answer is CoreWSErrorData {
  if (typeof answer !== 'object' || !answer) return false;
  const { exception, errorcode } = answer as CoreWSErrorData;
  return !!exception || !!errorcode;
}

/** Tells the app when an error means that the session needs attention, and replaces the message by one for the user. */
export function reactToRefusal(
  failure: CoreWSErrorData,
  params: Record<string, unknown>,
  site: CoreSite,
): CoreSiteReaction | undefined {
  const say = (key: string): void => {
    failure.message = Translate.instant(key);
  };
  if (CoreUtils.isExpiredTokenError(failure)) {
    CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, {}, site.id);
    say('core.lostconnection');
    return 'told';
  }

  switch (failure.errorcode) {
    case 'forcepasswordchangenotice':
      CoreEvents.trigger(CoreEvents.PASSWORD_CHANGE_FORCED, {}, site.id);
      say('core.forcepasswordchangenotice');
      return 'told';
    case 'usernotfullysetup':
      CoreEvents.trigger(CoreEvents.USER_NOT_FULLY_SETUP, {}, site.id);
      say('core.usernotfullysetup');
      return 'told';
    case 'sitepolicynotagreed':
      CoreEvents.trigger(CoreEvents.SITE_POLICY_NOT_AGREED, {}, site.id);
      say('core.login.sitepolicynotagreederror');
      return 'fail';
    case 'userdeleted':
    case 'wsaccessuserdeleted':
      CoreEvents.trigger(CoreEvents.USER_DELETED, { params }, site.id);
      say('core.userdeleted');
      return 'fail';
    case 'wsaccessusersuspended':
      CoreEvents.trigger(CoreEvents.USER_SUSPENDED, { params }, site.id);
      say('core.usersuspended');
      return 'fail';
    case 'wsaccessusernologin':
      CoreEvents.trigger(CoreEvents.USER_NO_LOGIN, { params }, site.id);
      say('core.usernologin');
      return 'fail';
  }
  if (!isPermissionRefusal(failure)) return undefined;

  if (failure.message === 'error/nopermission') say('core.nopermissionerror');
  if (failure.message === 'error/notingroup') say('core.notingroup');
  return 'store';
}

function isPermissionRefusal({ exception, errorcode }: CoreWSErrorData): boolean {
  return exception === 'required_capability_exception' || errorcode === 'nopermission' || errorcode === 'notingroup';
}

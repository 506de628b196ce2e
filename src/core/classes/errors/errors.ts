import { CoreAjaxError } from './ajax-error';
import { CoreCanceledError } from './canceled-error';
import { CoreCaptureError } from './capture-error';
import { CoreError } from './error';
import { CoreLoginError } from './login-error';
import { CoreNetworkError } from './network-error';
import { CoreSilentError } from './silent-error';
import { CoreSiteError } from './site-error';
import { CoreSyncBlockedError } from './sync-blocked-error';
import { CoreWSError } from './ws-error';

/** The errors that the plugins of a site can throw and recognise, by their class names. */
export const CoreErrorClasses = [
  CoreError,
  CoreAjaxError,
  CoreCanceledError,
  CoreCaptureError,
  CoreLoginError,
  CoreNetworkError,
  CoreSilentError,
  CoreSiteError,
  CoreSyncBlockedError,
  CoreWSError,
];

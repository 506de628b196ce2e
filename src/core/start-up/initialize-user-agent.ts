import { CorePlatform } from '@/core/services/platform';
import { NativeHttp } from '@/core/singletons';

/** Requests that bypass the web view present themselves as the web view does. */
export async function initializeUserAgent(): Promise<void> {
  if (!CorePlatform.isMobile()) return;
  await CorePlatform.ready();
  NativeHttp.setHeader('*', 'User-Agent', window.navigator.userAgent);
}

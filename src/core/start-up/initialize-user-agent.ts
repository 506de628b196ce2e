import { CorePlatform } from '@/core/services/platform';
import { NativeHttp } from '@/core/singletons';

/** Some requests don't go through the web view. They get the same user agent as those that do. */
export async function initializeUserAgent(): Promise<void> {
  if (!CorePlatform.isMobile()) return;
  await CorePlatform.ready();
  NativeHttp.setHeader('*', 'User-Agent', window.navigator.userAgent);
}

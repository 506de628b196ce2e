/*
 * Holds up the start of the app until CorePlatform is ready.
 */
import { CorePlatform } from '@/core/services/platform';

export async function waitForPlatformReady(): Promise<void> {
  await CorePlatform.ready();
}

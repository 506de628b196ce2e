import { afterFirstContent } from '@/core/singletons/first-content';
import { whenIdle } from '@/core/singletons/idle';

/**
 * Loads the pages that people open next. Their scripts are on the device, but slow phones take a while to read them. So
 * that is done while nobody waits for it.
 */
export async function loadNextPages(): Promise<void> {
  await afterFirstContent();
  await whenIdle();
  await import('@/core/features/course/course-lazy.module');
  await whenIdle();
  await import('@/core/features/course/course-contents-lazy.module');
}

import { afterFirstContent } from '@/core/singletons/first-content';
import { whenIdle } from '@/core/singletons/idle';

/** What people open first. The device has its scripts, but slow phones take a while to read them: they do so while nobody waits. */
export async function loadNextPages(): Promise<void> {
  await afterFirstContent();
  await whenIdle();
  await import('@/core/features/course/course-lazy.module');
  await whenIdle();
  await import('@/core/features/course/course-contents-lazy.module');
}

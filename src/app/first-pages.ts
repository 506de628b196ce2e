import { isAppKept } from '@/device';

/** Most people are logged in: what they see first loads while the databases open, when the device has it. A line has better things to do. */
export function loadFirstPages(): void {
  if (!isAppKept()) return;
  const pages = [
    import('@/core/features/mainmenu/mainmenu-lazy.module'),
    import('@/core/features/mainmenu/mainmenu-home-lazy.module'),
    import('@/core/features/courses/dashboard-lazy.module'),
    import('@/addons/block/timeline/components/components.module'),
  ];
  Promise.all(pages).catch(() => undefined); // who needs them asks again
}

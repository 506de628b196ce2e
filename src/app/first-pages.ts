/**
 * Loads the pages that people see first when they are logged in, as most are. The build puts everything that is
 * imported here into the script of the start.
 */
export function loadFirstPages(): void {
  const pages = [
    import('@/core/features/mainmenu/mainmenu-lazy.module'),
    import('@/core/features/mainmenu/mainmenu-home-lazy.module'),
    import('@/core/features/courses/dashboard-lazy.module'),
    import('@/addons/block/timeline/components/components.module'),
  ];
  // pages that can't be loaded now are loaded again when they are opened
  Promise.all(pages).catch(() => undefined);
}

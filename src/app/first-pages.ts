/** Most people are logged in: what they see first comes with the start. The build joins all that is named here to the start's script. */
export function loadFirstPages(): void {
  const pages = [
    import('@/core/features/mainmenu/mainmenu-lazy.module'),
    import('@/core/features/mainmenu/mainmenu-home-lazy.module'),
    import('@/core/features/courses/dashboard-lazy.module'),
    import('@/addons/block/timeline/components/components.module'),
  ];
  Promise.all(pages).catch(() => undefined); // who needs them asks again
}

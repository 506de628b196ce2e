import { CoreDom } from '@/core/singletons/dom';

/** Gives headers and footers a shadow while content lies below them. */
export function watchScrolling(): void {
  window.addEventListener('ionScroll', async (event) => {
    const { target, detail } = event as CustomEvent<{ scrollTop: number }>;
    if (!(target instanceof HTMLElement) || target.tagName !== 'ION-CONTENT') return;
    const content = target as HTMLIonContentElement, page = content.closest('.ion-page');
    if (!page) return;

    page.querySelector(':scope > ion-header')?.classList.toggle('core-header-shadow', detail.scrollTop > 0);
    content.classList.toggle('core-footer-shadow', !CoreDom.scrollIsBottom(await content.getScrollElement()));
  });
}

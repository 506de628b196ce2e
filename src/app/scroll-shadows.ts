import { Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';

/** Gives headers and footers a shadow while content lies below them. */
export function watchScrolling(): void {
  // outside of the zone, as this event comes many times a second and no template depends on it
  Zone.runOutsideAngular(() =>
    window.addEventListener('ionScroll', (event) => void updateShadows(event as CustomEvent<{ scrollTop: number }>)),
  );
}

async function updateShadows({ target, detail }: CustomEvent<{ scrollTop: number }>): Promise<void> {
  if (!(target instanceof HTMLElement) || target.tagName !== 'ION-CONTENT') return;
  const content = target as HTMLIonContentElement;
  const page = content.closest('.ion-page');
  if (!page) return;

  page.querySelector(':scope > ion-header')?.classList.toggle('core-header-shadow', detail.scrollTop > 0);
  content.classList.toggle('core-footer-shadow', !CoreDom.scrollIsBottom(await content.getScrollElement()));
}

import { expect, test, vi } from 'vitest';
import { showTemplate } from '@/testing/templates';

test('the first icon that comes to a page later shows what its name says', async () => {
  const fixture = showTemplate(
    '<ion-icon name="fas-star"></ion-icon> @if (more) { <ion-icon [name]="\'fas-star\'"></ion-icon> }',
    class {
      more = false;
    },
  );
  const countDrawn = (): number =>
    Array.from((fixture.nativeElement as HTMLElement).querySelectorAll('ion-icon')).filter((icon) =>
      icon.shadowRoot?.querySelector('path'),
    ).length;
  await vi.waitFor(() => expect(countDrawn()).toBe(1));
  fixture.componentInstance.more = true;
  fixture.detectChanges();
  await vi.waitFor(() => expect(countDrawn()).toBe(2));
});

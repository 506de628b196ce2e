/*
 * Expects the placeholder as the name of the field, and polls because the directive first awaits
 * the input element.
 */
import { expect, it, vi } from 'vitest';
import { showTemplate } from '@/testing/templates';

it('names a search field and its button in the language of the app', async () => {
  const page = showTemplate('<ion-searchbar placeholder="Kurse filtern"></ion-searchbar>').nativeElement as HTMLElement;
  await vi.waitFor(() =>
    expect([...page.querySelectorAll('input, .searchbar-clear-button')].map(({ ariaLabel }) => ariaLabel)).toEqual([
      'Kurse filtern',
      'Clear search',
    ]),
  );
});

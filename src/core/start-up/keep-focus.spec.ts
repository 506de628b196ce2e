/*
 * Goes from a list to a page of details and back, and checks what has the focus after each step.
 * keepFocus has to run before the first navigation, as it learns what to remember from the events
 * of the pages.
 */
import { Component } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSharedModule } from '@/core/shared.module';
import { AlertController } from '@/core/singletons';
import { getFocused } from '@/core/singletons/dom/focus';
import { usePages } from '@/testing/pages';
import { keepFocus } from './keep-focus';

@Component({
  template: '<ion-content><ion-item button>First</ion-item><ion-item button>Second</ion-item></ion-content>',
  imports: [CoreSharedModule],
})
class ListComponent {}

@Component({
  template: '<ion-content><h1>Details</h1><button>Back</button></ion-content>',
  imports: [CoreSharedModule],
})
class DetailsComponent {}

it('who opens a page begins with its title, and goes on from the row that has led there when he comes back', async () => {
  const app = usePages([
    { path: 'list', component: ListComponent },
    { path: 'details', component: DetailsComponent },
  ]).nativeElement as HTMLElement;
  keepFocus();
  await CoreNavigator.navigate('/list');
  // The focus goes to the button inside the row's shadow root, which is there only after Ionic has
  // rendered the row.
  const row = await vi.waitUntil(() =>
    app.querySelector('ion-item.hydrated:last-of-type')?.shadowRoot?.querySelector<HTMLElement>('button'),
  );
  row.focus();
  expect(getFocused()).toBe(row);
  await CoreNavigator.navigate('/details');
  // The list is hidden but stays in the document, so the same row can get the focus again.
  await vi.waitUntil(() => app.querySelector('.ion-page-hidden ion-item'));
  const title = await vi.waitUntil(() => getFocused()?.textContent === 'Details' && getFocused());
  const dialog = await AlertController.create({});
  await dialog.present();
  await dialog.dismiss();
  await vi.waitFor(() => expect(getFocused(), 'after a dialog').toBe(title));
  // The page is now left with the focus inside it, which must not stay there.
  app.querySelector<HTMLElement>('ion-content > button')!.focus();
  await CoreNavigator.back();
  // It is the second row, so merely starting at the top of the list would fail here.
  await vi.waitFor(() => expect(getFocused()).toBe(row));
});

import { expect, test, vi } from 'vitest';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { showTemplate } from '@/testing/templates';
import { CoreNavBarButtonsComponent } from './nav-bar-buttons';

class Page {
  shown = true;
}

test('buttons stand in the header that the user sees, until they are hidden or gone', async () => {
  const fixture = showTemplate(
    `
    <ion-header><ion-toolbar><ion-buttons slot="end"><ion-button>own</ion-button></ion-buttons></ion-toolbar></ion-header>
    <ion-content><div class="tab">
      <ion-header style="display: none"><ion-toolbar></ion-toolbar></ion-header>
      <ion-content>@if (shown) {
        <core-navbar-buttons id="after" slot="end"><ion-button>after</ion-button></core-navbar-buttons>
        <core-navbar-buttons id="before" slot="end" prepend><ion-button>before</ion-button></core-navbar-buttons>
      }</ion-content>
    </div></ion-content>
  `,
    Page,
  );
  const element = fixture.nativeElement as HTMLElement;
  const texts = (): string[] =>
    Array.from(element.querySelectorAll<HTMLElement>('ion-buttons ion-button'))
      .filter((button) => !button.closest('[hidden]'))
      .map((button) => button.textContent);
  await vi.waitFor(() => expect(texts()).toEqual(['before', 'own', 'after']));

  const buttons = CoreDirectivesRegistry.require(element.querySelector('#after')!, CoreNavBarButtonsComponent);
  buttons.forceHide(true);
  expect(texts()).toEqual(['before', 'own']);
  buttons.forceHide(false);
  expect(texts()).toEqual(['before', 'own', 'after']);

  fixture.componentInstance.shown = false;
  fixture.changeDetectorRef.markForCheck();
  await fixture.whenStable();
  expect(texts()).toEqual(['own']);
});

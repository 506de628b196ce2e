import { BrowserPlatformLocation, PlatformLocation } from '@angular/common';
import { Component, provideAppInitializer } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { AlertController, Router } from '@/core/singletons';
import { DeviceScreen } from '@/device/screens/screen';
import { usePages } from '@/testing/pages';
import { keepPageBehindDialogs } from './keep-page-behind-dialogs';

@Component({ template: '' })
class TestPageComponent {}

it('the way back closes what lies over a page, one after the other, and only then changes the page', async () => {
  TestBed.configureTestingModule({
    // the tests' own one has no history
    providers: [
      provideAppInitializer(keepPageBehindDialogs),
      { provide: PlatformLocation, useClass: BrowserPlatformLocation },
    ],
  });
  usePages(['first', 'list', 'item', 'next'].map((path) => ({ path, component: TestPageComponent })));
  Router.setUpLocationChangeListener();
  for (const url of ['/first', '/list', '/item', '/next']) await Router.navigateByUrl(url);
  history.back();
  await vi.waitFor(() => expect(Router.url).toBe('/item'));
  const navigations = vi.fn();
  Router.events.subscribe(navigations);
  const alert = await AlertController.create({ animated: true });
  await alert.present();
  const backButton = vi.fn(() => {
    // the question whether to leave a page changes the history when it closes, so that must be in order before
    expect(location.pathname).toBe('/item');
    void alert.dismiss();
  });
  document.addEventListener('backbutton', backButton, { once: true });
  const screens = ['Files', 'Camera'].map((title) => new DeviceScreen({ title }));

  // who goes back while the dialog is still fading out means the page
  for (const [closed, steps] of [
    [screens[1].closed, -2],
    [screens[0].closed, 1],
    [alert.onWillDismiss(), -1],
  ] as const) {
    history.go(steps);
    await closed;
    await vi.waitFor(() => expect(location.pathname).toBe('/item'));
  }
  expect(navigations).not.toHaveBeenCalled();

  history.back();
  await vi.waitFor(() => expect(Router.url).toBe('/list'));
});

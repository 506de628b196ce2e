/*
 * Runs the root component against the demo site, with a small set of routes whose pages have next
 * to no content. Each test starts logged in and on `/main/home`, and then looks at what the
 * component does to its surroundings: classes on the root element, translations, the closing of
 * the app and which pages of the outlet are hidden. The device is played through `resume` and the
 * replaced `APP_LIFE`. As the classes outlive the component, the `className` from before the first
 * test is put back after each one.
 */
import { Component, type OnDestroy } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { provideRouter, RouteReuseStrategy } from '@angular/router';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../demo-site/site';
import { CoreLoginHelper, CoreLoginHelperProvider } from '@/core/features/login/services/login-helper';
import { IonicRouteStrategy } from '@/core/ionic';
import { CoreAppProvider } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { APP_LIFE } from '@/device';
import { playDevice } from '@/device/profile';
import { logIn, playConnection, useLoggedInSite } from '@/testing/demo-site';
import { AppComponent } from './app.component';

@Component({ template: 'Page' })
class PageComponent {}

@Component({ template: '' })
class BrokenPage implements OnDestroy {
  ngOnDestroy(): void {
    throw new Error('Broken');
  }
}

const resume = new Subject<void>();
const { className } = document.documentElement;
let app: ComponentFixture<AppComponent>, demoSite: DemoSite;

beforeEach(async () => {
  // on Android, the bars of the system would be coloured once more a second later
  playDevice('ios');
  TestBed.configureTestingModule({
    declarations: [AppComponent],
    providers: [
      provideRouter([
        ...['main/home', 'login/sites', 'login/site'].map((path) => ({ path, component: PageComponent })),
        // a page that takes its time to open
        { path: 'login/slow', component: PageComponent, canActivate: [() => CoreUtils.wait(100).then(() => true)] },
        { path: 'broken', component: BrokenPage },
        { path: 'course', component: PageComponent, children: [{ path: 'contents', component: PageComponent }] },
      ]),
      { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    ],
  });
  // This and the configuration above have to come before the log-in, since TestBed takes no more
  // providers once something has been injected.
  TestBed.overrideProvider(APP_LIFE, {
    useValue: { ready: () => Promise.resolve(), resume, pause: new Subject<void>(), close: vi.fn() },
  });
  ({ demoSite } = await useLoggedInSite());
  app = TestBed.createComponent(AppComponent);
  app.autoDetectChanges();
  document.body.append(app.nativeElement as HTMLElement);
  await CoreNavigator.navigate('/main/home');
});

afterEach(() => {
  app.destroy();
  document.documentElement.className = className;
});

const has = (name: string): boolean => CoreDomUtils.hasModeClass(name);

it('wears the marks and the words of the site in use', async () => {
  await vi.waitUntil(() => has('url-demo-example'));
  // Key, text and language, separated by bars. It is set before the log-in, so that the site
  // already has the new words when the teacher arrives.
  demoSite.settings = { tool_mobile_customlangstrings: 'core.yes|Aye|en' };
  await logIn(demoSite, 'teacher');
  await vi.waitFor(() => expect(Translate.instant('core.yes')).toBe('Aye'));

  await CoreSites.logout();
  await vi.waitUntil(() => CoreNavigator.isCurrent('/login/sites'));
  expect([has('url-demo-example'), Translate.instant('core.yes')]).toEqual([false, 'Yes']);
});

it('shows whether there is a connection, and for a moment that it is back', () => {
  const getState = (): boolean[] => [has('core-offline'), has('core-online')];
  vi.useFakeTimers();
  try {
    playConnection('none');
    expect(getState()).toEqual([true, false]);
    playConnection('wifi');
    expect(getState()).toEqual([false, true]);
    // This loss comes while the return is still shown, so `core-online` has to go at once and not
    // when its time is over. After the next return, the 3000 ms run anew.
    playConnection('none');
    expect(getState()).toEqual([true, false]);
    playConnection('wifi');
    vi.advanceTimersByTime(3000);
    expect(getState()).toEqual([false, false]);
  } finally {
    vi.useRealTimers();
  }
});

it('closes with the back button when there is nothing to go back to', async () => {
  const close = vi.spyOn(TestBed.inject(CoreAppProvider), 'closeApp').mockReturnValue();
  const press = async (): Promise<void> => {
    // Plays Ionic's part: listeners hand in a handler through `register`, and the last one is
    // called. If nobody registers, the press does nothing. The priority is ignored.
    let handle = (): void => undefined;
    document.dispatchEvent(
      new CustomEvent('ionBackButton', {
        detail: {
          register: (_: number, handler: () => void) => {
            handle = handler;
          },
        },
      }),
    );
    handle();
    await new Promise((done) => setTimeout(done, 60));
  };
  await press();
  expect(close).toHaveBeenCalledOnce();

  await CoreNavigator.navigate('/login/sites');
  await press();
  expect(close).toHaveBeenCalledTimes(2);

  // Not awaited yet: `press` has already called the handler when it starts to wait for its 60 ms.
  // The guard of `/login/slow` takes 100 ms, so the other navigation is still under way during
  // that time, and the app has to stay open.
  const pressed = press();
  // another listener has handled the press by going to another page
  await CoreNavigator.navigate('/login/slow');
  await pressed;
  expect(close).toHaveBeenCalledTimes(2);
});

const getHidden = (): boolean[] =>
  Array.from((app.nativeElement as HTMLElement).querySelectorAll('ion-router-outlet > .ion-page'), ({ classList }) =>
    classList.contains('ion-page-hidden'),
  );

it('shows the page that comes after one whose end has failed', async () => {
  // The error of `BrokenPage` is expected to be caught and reported. The real `reportError` would
  // raise an error event on the window, so it is replaced.
  const report = vi.spyOn(window, 'reportError').mockReturnValue();
  await CoreNavigator.navigate('/broken');
  await CoreNavigator.navigate('/login/sites', { reset: true });
  await vi.waitFor(() => expect(report).toHaveBeenCalledOnce());
  await CoreNavigator.navigate('/login/site');
  await vi.waitFor(() => expect(getHidden()).toEqual([true, false]));
});

it('shows the page to which somebody has gone in several steps while another one was opening', async () => {
  // The last two paths repeat earlier ones and so lead back to pages that are still there. Two
  // pages remain: the home page, hidden, and the course, in sight.
  for (const path of ['/course/contents', '/login/sites', '/login/site', '/login/sites', '/course/contents'])
    await CoreNavigator.navigate(path);
  await vi.waitFor(() => expect(getHidden()).toEqual([true, false]));
});

it('gives up a log-in that the user has left in the browser', async () => {
  const checkLogout = vi.spyOn(TestBed.inject(CoreLoginHelperProvider), 'checkLogout').mockResolvedValue();
  void CoreLoginHelper.waitForBrowser();
  // The timers are replaced just before the app resumes, so that the delay which starts then can
  // be skipped instead of waited for.
  vi.useFakeTimers();
  resume.next();
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  expect(checkLogout).toHaveBeenCalledOnce();
  expect(CoreLoginHelper.isWaitingForBrowser()).toBe(false);
});

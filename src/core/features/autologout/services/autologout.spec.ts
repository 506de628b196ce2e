/*
 * Runs the automatic logout against a demo site, with a clock and app events that the tests
 * control. Each test logs in through enter(), which puts the two settings on the site first, and
 * then leaves the app or ends the session. Date.now() stands still unless leaveFor() moves it,
 * while timers run in real time, so settled() can wait for work that nobody awaits.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreSites } from '@/core/services/sites';
import { CoreStorage } from '@/core/services/storage';
import { APP_LIFE } from '@/device';
import { logIn, useDemoSite } from '@/testing/demo-site';
import type { DemoSite } from '../../../../../demo-site/site';
import { CoreAutoLogout, CoreAutoLogoutService } from './autologout';

const SECOND = 1000;
let demoSite: DemoSite, now: number, pause: Subject<void>, resume: Subject<void>;

beforeEach(async () => {
  [pause, resume] = [new Subject(), new Subject()];
  demoSite = await useDemoSite();
  // TestBed accepts overrides only until something has been injected, so this comes before the
  // services start.
  TestBed.overrideProvider(APP_LIFE, { useValue: { ready: () => Promise.resolve(), pause, resume } });
  await Promise.all([CoreApp.initializeDatabase(), CoreConfig.initializeDatabase(), CoreSites.initializeDatabase()]);
  CoreAutoLogout.initialize();
  now = Date.now();
  vi.spyOn(Date, 'now').mockImplementation(() => now);
});

async function enter(type: string, time = '0') {
  Object.assign(demoSite.settings, { tool_mobile_autologout: type, tool_mobile_autologouttime: time });
  const site = await logIn(demoSite, 'student');
  await settled();
  return site;
}

/** Waits until everything that the last event has started is done. */
const settled = () => new Promise((resolve) => setTimeout(resolve, 50));

async function leaveFor(seconds: number): Promise<void> {
  pause.next();
  now += seconds * SECOND;
  resume.next();
  await settled();
}

// Type 1 has a grace period of 30 seconds, so 20 pass and 40 don't. Type 2 compares with its own
// 60.
describe('a user who leaves the app', () => {
  it.each([
    ["a site that doesn't mind", '0', '0', 3600, false],
    ['a short look at something else', '1', '0', 20, false],
    ['a site that allows no leaving', '1', '0', 40, true],
    ['less time than the site allows', '2', '60', 30, false],
    ['more time than the site allows', '2', '60', 70, true],
  ])('%s', async (_, type, time, seconds, isLoggedOut) => {
    const site = await enter(type, time);
    await leaveFor(seconds);
    expect(site.isLoggedOut()).toBe(isLoggedOut);

    // the times of several absences must not be added
    await leaveFor(seconds);
    // After 30 of 60 seconds, the first return stores a new time. Otherwise the second absence
    // would reach 60 and log the user out.
    expect(site.isLoggedOut()).toBe(isLoggedOut);
    CoreAutoLogout.cancelListeners();
  });

  it('starts afresh after logging out', async () => {
    const site = await enter('2', '60');
    const lastUse = () => CoreStorage.forSite(site).get(CoreAutoLogoutService.TIMESTAMP_DB_KEY);
    // Exact equality works because the clock stands still.
    expect(await lastUse()).toBe(now);
    await CoreSites.logout();
    await settled();
    expect(await lastUse()).toBeNull();
    expect(pause.observed).toBe(false);
  });

  const versions: [string, boolean][] = [
    ['2023100900', true],
    ['2023042400', false],
  ];
  it.each(versions)('is found out at the next start, from release 4.3 on', async (version, isLoggedOut) => {
    demoSite.version = version;
    const site = await enter('1');
    // Without its listeners, the first login can't react any more, so the logout must come from
    // restoring the session.
    CoreAutoLogout.cancelListeners();
    CoreSites.unsetCurrentSite();
    await CoreSites.restoreSession();
    expect(site.isLoggedOut()).toBe(isLoggedOut);
    // Late work may still subscribe, so cancelling waits for it.
    await settled();
    CoreAutoLogout.cancelListeners();
  });
});

/*
 * Checks at which address the app ends up when it starts, and after the browser goes back.
 * Angular's mock of Location holds the address and its state, so the tests can set both and read
 * the path that startHarmlessly leaves. Going back is played by a popstate event on window, where
 * its listener stands.
 */
import { Location } from '@angular/common';
import { provideLocationMocks } from '@angular/common/testing';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { CoreNavigator } from '@/core/services/navigator';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { initializeDatabases } from './initialize-databases';
import { startHarmlessly } from './start-harmlessly';

@Component({ template: '' })
class PageComponent {}

// The cases cover encoded names, brackets and parameters between the parts, all of which could
// hide an acting name: %70layer is read as player. The page above can be more than one part
// shorter, as with the workshop, where /0 goes along with /edit. Other parameters stay, and an
// address with a state is left alone.
it.each([
  [null, '/main/home/mod_quiz/90/9080/player?moduleUrl=a', '/main/home/mod_quiz/90/9080?moduleUrl=a'],
  [null, '/main/home/mod_quiz/90/9080/%70layer;a=b', '/main/home/mod_quiz/90/9080'],
  [null, '/main/home/mod_quiz/90/(9080/player//)', '/main/home/mod_quiz/90/9080'],
  [null, '/main/home/mod_assign/90/9003/edit', '/main/home/mod_assign/90/9003'],
  [null, '/main/home/mod_chat/90/9345/chat?chatId=5', '/main/home/mod_chat/90/9345?chatId=5'],
  [null, '/main/home/mod_workshop/90/9160/0/edit', '/main/home/mod_workshop/90/9160'],
  [null, '/main/home/siteplugins/content/mod_x/delete/1?argsText=a', '/main/home?argsText=a'],
  [null, '/login/sitepolicy?siteId=a', '/?siteId=a'],
  [null, '/main/home;urlToOpen=a?urlToOpen=a&redirectPath=b&device=ios', '/main/home?device=ios'],
  [null, '/', '/'],
  [{ navigationId: 2 }, '/main/home/mod_quiz/90/9080/player', '/main/home/mod_quiz/90/9080/player'],
] as const)('with the state %j, the app starts at %s as %s', (state, address, expected) => {
  TestBed.configureTestingModule({ providers: [provideLocationMocks()] });
  const location = TestBed.inject(Location);
  location.replaceState(address, '', state);
  // The function calls inject, which works only in such a context.
  TestBed.runInInjectionContext(() => startHarmlessly());
  expect(location.path()).toBe(expected);

  // The start has already changed the address, so it is set again to see that the listener for
  // going back does the same.
  location.replaceState(address, '', state);
  dispatchEvent(new PopStateEvent('popstate'));
  expect(location.path(), 'after going back').toBe(expected);
});

it('who uses the device after somebody else does not get into his pages by going back', async () => {
  TestBed.configureTestingModule({ providers: [provideLocationMocks()] });
  const demoSite = await useDemoSite();
  usePages(['main/player', 'login/sites'].map((path) => ({ path, component: PageComponent })));
  await initializeDatabases();
  TestBed.runInInjectionContext(() => startHarmlessly());
  // The mock still holds the address and state of the last navigation, so the event alone is
  // enough to play a return to it.
  const goBack = (): string => {
    dispatchEvent(new PopStateEvent('popstate'));
    return TestBed.inject(Location).path();
  };
  // The first path belongs to the main menu, so another user is sent to the start. The list of
  // accounts does not, and stays open to everybody.
  for (const [path, expected] of [
    ['/main/player', '/'],
    ['/login/sites', '/login/sites'],
  ]) {
    await logIn(demoSite, 'aino');
    await CoreNavigator.navigate(path);
    // For the same user even a player stays, because the app's own navigation gave the address a
    // state with the id of his site.
    expect(goBack()).toBe(path);
    await logIn(demoSite, 'bilal');
    expect(goBack()).toBe(expected);
  }
});

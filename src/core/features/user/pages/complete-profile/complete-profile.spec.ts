/*
 * Checks that the page goes on to the site's home once the browser it has opened loads the page
 * that follows saving, and not before. Opening the browser and navigating are mocked, and the
 * events of the browser are triggered by hand. The first round ends with a closed browser, the
 * second with a saved profile.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { CoreLoginHelperProvider } from '@/core/features/login/services/login-helper';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreUserCompleteProfilePage } from './complete-profile';

test('goes on to the site once the profile is saved', async () => {
  TestBed.configureTestingModule({
    imports: [CoreSharedModule],
    declarations: [CoreUserCompleteProfilePage],
    providers: [provideRouter([])],
  });
  const { demoSite, site } = await useLoggedInSite();
  const edit = vi.spyOn(TestBed.inject(CoreLoginHelperProvider), 'openInAppForEdit').mockResolvedValue();
  const goHome = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSiteHome').mockResolvedValue(true);
  const fixture = TestBed.createComponent(CoreUserCompleteProfilePage);
  const element = fixture.nativeElement as HTMLElement;
  fixture.autoDetectChanges();
  const load = (path: string): void => CoreEvents.trigger(CoreEvents.IAB_LOAD_START, { url: demoSite.url + path });

  element.querySelector<HTMLElement>('ion-content ion-button')!.click();
  expect(edit).toHaveBeenCalledWith(site.getId(), '/user/edit.php', undefined, true);
  load('/user/edit.php');
  // Closing the browser ends the watching, so the next load must not count although its address
  // matches.
  CoreEvents.trigger(CoreEvents.IAB_EXIT);
  // this page is loaded in another browser window
  load('/user/preferences.php');
  expect(goHome).not.toHaveBeenCalled();
  await expect.poll(() => element.textContent).toContain('Have you completed your profile?');

  // Opening the form again has to start the watching anew. The address now has a query, which must
  // match too.
  fixture.componentInstance.openCompleteProfilePage();
  load('/user/preferences.php?userid=3');
  expect(goHome).toHaveBeenCalledOnce();
  // The flag is cleared only after the navigation has resolved, hence the polling.
  await expect.poll(() => fixture.componentInstance.editingProfile).toBe(false);
});

/*
 * Tests the component that requests content from a plugin and compiles it, with a demo site that
 * answers the requests. The helper show() adds a plugin, creates the component and returns
 * functions to tap elements and to wait for text. Navigation is replaced by a list of the pages
 * that would have opened, so tests can check paths and parameters without leaving the component.
 * The tests cover where the data of a template comes from, failed requests, the directives that
 * templates can use, and answers that arrive late.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { SitePlugin } from '../../../../../../demo-site/data/siteplugins';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { loadCompiler } from '@/core/features/compile/testing';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { type CoreNavigationOptions, CoreNavigatorService } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { useLoggedInSite } from '@/testing/demo-site';
import type { CoreSitePluginsPageParams } from '../../classes/plugin-page';
import { CoreSitePluginsProvider } from '../../services/siteplugins';
import { addPlugin } from '../../testing';
import type { CoreSitePluginsContent } from '../../types';
import { CoreSitePluginsComponentsModule } from '../components.module';
import { CoreSitePluginsPluginContentComponent } from './plugin-content';

let demoSite: DemoSite, pages: [path: string, params: CoreSitePluginsPageParams][];

loadCompiler();

beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreSitePluginsComponentsModule] });
  ({ demoSite } = await useLoggedInSite());
  pages = [];
  // Records the page instead of opening it. The push returns the new length of the list, which is
  // at least 1, so the result is true as for a navigation that worked.
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockImplementation(
    async (path: string, options?: CoreNavigationOptions) =>
      !!pages.push([path, options?.params as CoreSitePluginsPageParams]),
  );
});

/** Shows a method "view" of a plugin. */
function show(methods: SitePlugin['methods'], inputs: Partial<CoreSitePluginsPluginContentComponent> = {}) {
  // The plugin has to be on the site before the component starts, as that is when it asks for the
  // content.
  addPlugin(demoSite, { component: 'local_x', methods });
  const fixture = TestBed.createComponent(CoreSitePluginsPluginContentComponent);
  const element = fixture.nativeElement as HTMLElement;
  // Inputs of the test come last and can replace the component or the method. Unlike a plain
  // assignment, setInput makes Angular call ngOnChanges.
  Object.entries({ component: 'local_x', method: 'view', ...inputs }).forEach(([name, value]) =>
    fixture.componentRef.setInput(name, value),
  );
  fixture.autoDetectChanges();
  const expectText = (text: string): Promise<void> =>
    vi.waitFor(() => {
      // Runs on each try, so that content which has arrived since the last one gets into the page
      // before its text is read.
      fixture.detectChanges();
      expect(element.querySelector('core-compile-html')?.textContent?.trim()).toBe(text);
    });
  const tap = (selector: string): void => element.querySelector<HTMLElement>(selector)!.click();
  return { fixture, element, expectText, tap, content: fixture.componentInstance };
}

it('shows content with the data of its host, and reads it again', async () => {
  let visits = 0;
  // The three words come from three places: the greeting from the result of the init script, the
  // name from the data of the host, and the visits from the answer of the plugin.
  const { fixture, expectText, content } = show(
    {
      view: () => ({
        templates: { main: '{{ greeting }} {{ name }} {{ CONTENT_OTHERDATA.visits }}' },
        otherdata: { visits: ++visits, own: 'yes' },
      }),
    },
    { data: { name: 'Ada' }, initResult: { templates: [], otherdata: {}, jsResult: { greeting: 'Hi' } } },
  );
  await expectText('Hi Ada 1');
  // New data from the host replaces even the other data of the content, but does not request the
  // content again. The refresh below puts the answer of the plugin back, and its count is 2 rather
  // than 3.
  fixture.componentRef.setInput('data', { name: 'Grace', CONTENT_OTHERDATA: { visits: 'own' } });
  await expectText('Hi Grace own');

  const loaded = vi.fn();
  content.onContentLoaded.subscribe(loaded);
  await content.refreshContent(false);
  await expectText('Hi Grace 2');
  expect(loaded).toHaveBeenCalledWith({ refresh: true, success: true });
});

it('opens other content without mixing up the data of both', async () => {
  const { expectText, content } = show(
    {
      view: () => ({ templates: { main: 'First {{ step }}' }, otherdata: { mine: 1 } }),
      next: ({ id }) => ({ templates: { main: `Next ${id as string} {{ step }}{{ more }}` } }),
    },
    { data: { step: 1 } },
  );
  await expectText('First 1');
  await content.openContent('T');
  // Null as the component means that of the content on the screen, here "local_x". Passing true
  // for the data hands on what the host gave, which is the step.
  await content.openContent('T', { id: 7 }, null, 'next', true, undefined, '0');
  expect(pages[0]).toEqual([
    'siteplugins/content/local_x/view/99914b932bd37a50b983c5e7c90ae93b',
    expect.objectContaining({ title: 'T', args: {} }),
  ]);
  expect(pages[1]).toEqual([
    expect.stringMatching('^siteplugins/content/local_x/next/'),
    expect.objectContaining({ jsData: { step: 1 }, ptrEnabled: '0' }),
  ]);

  // Holds on to the object of the host, to check that updateContent does not write "more" into it.
  // The new template sees both, hence "Next 8 1!".
  const given = content.data;
  content.updateContent({ id: 8 }, undefined, 'next', { more: '!' });
  await expectText('Next 8 1!');
  expect(given).toEqual({ step: 1 });
});

it('tells why there is nothing to show', async () => {
  const showError = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault')
    .mockResolvedValue(null as never);
  const loaded = vi.fn();
  // Without a method "view" the request fails. Nothing is awaited between this and the
  // subscription, so the event cannot be missed.
  const { fixture, content } = show({});
  content.onContentLoaded.subscribe(loaded);
  await vi.waitFor(() => expect(showError).toHaveBeenCalledWith(expect.anything(), 'core.errorloadingcontent', true));
  fixture.detectChanges();
  // A failure also ends the loading, with an empty element as the content, so the page does not
  // wait forever.
  expect([loaded.mock.calls, content.dataLoaded, content.content]).toEqual([
    [[{ refresh: false, success: false }]],
    true,
    '<div></div>',
  ]);
});

it('lets templates call web services and open content', async () => {
  const dom = TestBed.inject(CoreDomUtilsProvider);
  const toast = vi.spyOn(dom, 'showToast').mockResolvedValue(null as never);
  // The first question is declined and the later ones are accepted.
  const confirm = vi
    .spyOn(dom, 'showConfirm')
    .mockRejectedValueOnce(new Error())
    .mockResolvedValue(undefined as never);
  const showError = vi.spyOn(dom, 'showErrorModalDefault').mockResolvedValue(null as never);
  let visits = 0;
  // Each element tries one directive. The two that call "no_such_function" differ only in whether
  // the error is shown, and the count of visits tells when the content has been read again.
  const { element, expectText, tap } = show(
    {
      view: () => ({
        otherdata: { courses: [2], word: 'w' },
        templates: {
          main: `Visit ${++visits}
      <a id="call" core-site-plugins-call-ws name="core_course_get_courses_by_field" [params]="{ field: 'id' }" form="own" refreshOnSuccess="true"
        successMessage="" confirmMessage="" href="https://elsewhere.example"></a>
      <form name="own"><input name="value" value="2"></form>
      <b id="fail" core-site-plugins-call-ws name="no_such_function"></b>
      <b id="quiet" core-site-plugins-call-ws name="no_such_function" [showError]="false"></b>
      <b id="new" core-site-plugins-new-content method="next" [useOtherData]="['courses']" form="own" [jsData]="true"></b>
      <b id="result" core-site-plugins-call-ws-new-content name="core_course_get_courses_by_field" method="next" [args]="{ courses: 1, a: 1 }"></b>
      <b core-site-plugins-call-ws-on-load name="core_course_get_courses_by_field" (onSuccess)="found = $event.courses.length > 0"></b>`,
        },
      }),
    },
    { pageTitle: 'Above' },
  );
  document.body.append(element);
  await expectText('Visit 1');

  tap('#call');
  await vi.waitFor(() => expect(confirm).toHaveBeenCalledWith('Are you sure?'));
  // The value 2 comes from the form, so a request that carries it could only be the call that the
  // user has just declined.
  expect(demoSite.received.filter(({ params }) => params['value'] === '2')).toEqual([]);
  await CoreUtils.nextTick(); // the user has declined
  tap('#call');
  // a second tap must not call it again
  tap('#call');
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('core.success', true));
  expect(demoSite.received.filter(({ params }) => params['value'] === '2').length).toBe(1);
  // The successful call has refreshed the content, so the plugin was asked a second time.
  await expectText('Visit 2');

  tap('#quiet');
  tap('#fail');
  // Both calls fail, but "#quiet" has its error turned off, which leaves one message.
  await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
  tap('#new');
  tap('#result');
  await vi.waitFor(() => expect(pages.length).toBe(2));
  // For "#new", only "courses" is taken from the other data, as JSON, so "word" is not there, and
  // the form adds its value. For "#result", the courses in the answer replace the 1 given in the
  // arguments, while "a" stays. Neither element has a title, so both pages take that of the host.
  expect(pages.map(([, { title, args }]) => [title, args])).toEqual([
    ['Above', { courses: '[2]', value: '2' }],
    ['Above', { a: 1, courses: expect.any(Array), warnings: [] }],
  ]);
});

it('a late answer does not replace what was asked for after it', async () => {
  const { expectText, content } = show({
    view: () => ({ templates: { main: 'First' } }),
    next: () => ({ templates: { main: 'Next' } }),
  });
  await expectText('First');
  const late = new CorePromisedValue<CoreSitePluginsContent>();
  // Only the next request is held back. The one that updateContent makes after it gets a real
  // answer.
  vi.spyOn(TestBed.inject(CoreSitePluginsProvider), 'getContent').mockReturnValueOnce(late);
  const loading = content.fetchContent();
  content.updateContent({}, undefined, 'next');
  await expectText('Next');
  // The older request is answered when "Next" is already on the screen, so this answer has to be
  // dropped.
  late.resolve({ templates: [{ id: 'main', html: 'Late' }], otherdata: {} } as unknown as CoreSitePluginsContent);
  // Waits until the late answer has been dealt with, as the check after it could otherwise pass
  // too early.
  await loading;
  await expectText('Next');
});

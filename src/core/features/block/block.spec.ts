/*
 * Checks how blocks get from a course to the screen: which ones the helper gives, how a handler
 * supplies the component, and how records, settings and titles behave afterwards. The tests
 * register handlers with addHandler() and create components with show(), on top of the demo site
 * that is set up anew before each test. Handlers come first, because the delegate can only give
 * display data for blocks that it knows. Where work goes on after show(), the tests poll with
 * vi.waitFor().
 */
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { BRIDGES, useCourses } from '@/core/features/course/testing';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { CoreBlockBaseComponent } from './classes/base-block-component';
import { CoreBlockBaseHandler } from './classes/base-block-handler';
import { keepBlocks } from './classes/keep-blocks';
import { CoreBlockComponent } from './components/block/block';
import { CoreBlockComponentsModule } from './components/components.module';
import { CoreBlockOnlyTitleComponent } from './components/only-title-block/only-title-block';
import { CoreBlockPreRenderedComponent } from './components/pre-rendered-block/pre-rendered-block';
import { CoreBlockSideBlocksComponent } from './components/side-blocks/side-blocks';
import { COURSE_BLOCKS_FEATURE } from './constants';
import { CoreBlockDelegate } from './services/block-delegate';
import { CoreBlockHelper } from './services/block-helper';
import type { CoreBlockDisplayData, CoreBlockRecord } from './types';

let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreBlockComponentsModule] });
  ({ demoSite, site } = await useCourses());
});

function addHandler(
  blockName: string,
  displayData: Partial<CoreBlockDisplayData> = {},
  isEnabled = Promise.resolve(true),
): void {
  const getDisplayData = (): CoreBlockDisplayData => ({
    title: 'A title',
    class: 'some-block',
    component: CoreBlockPreRenderedComponent,
    ...displayData,
  });
  // The assigned properties hide the methods of the base class, which would give no display data.
  CoreBlockDelegate.registerHandler(
    Object.assign(new CoreBlockBaseHandler(), {
      name: blockName,
      blockName,
      getDisplayData,
      // Hands out the caller's own promise, so a test can hold the answer back and give it later.
      isEnabled: () => isEnabled,
    }),
  );
  // Comes after registering, so that whatever reacts to the login finds the handler already there.
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
}

async function show<T>(component: new () => T, inputs: Partial<T>): Promise<ComponentFixture<T>> {
  const fixture = TestBed.createComponent(component);
  // Set before the first change detection, so that ngOnChanges and ngOnInit already see the
  // values.
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.autoDetectChanges();
  await fixture.whenStable();
  return fixture;
}

const textOf = ({ nativeElement }: ComponentFixture<unknown>): string => (nativeElement as HTMLElement).textContent;
const html = (content: string, instanceid = 5): CoreBlockRecord => ({
  name: 'html',
  visible: true,
  instanceid,
  contents: { title: '', content },
});

test('gives all blocks of a course, or none when it can show none of them', async () => {
  addHandler('calendar_month');
  expect(await CoreBlockHelper.getCourseBlocks(BRIDGES)).toEqual([]);
  addHandler('html');
  // No handler was added for activity_modules, but one block that can be shown is enough to get
  // them all.
  expect((await CoreBlockHelper.getCourseBlocks(BRIDGES)).map(({ name }) => name)).toEqual(
    expect.arrayContaining(['html', 'activity_modules']),
  );

  // With the cache invalidated and the list of requests emptied, an empty list at the end means
  // that the disabled feature is noticed before the site is asked.
  await site.invalidateWsCache();
  demoSite.received.length = 0;
  vi.spyOn(site, 'isFeatureDisabled').mockImplementation((name) => name === COURSE_BLOCKS_FEATURE);
  expect(await CoreBlockHelper.hasCourseBlocks(BRIDGES)).toBe(false);
  expect(demoSite.received).toEqual([]);
});

test('shows a block as soon as the app knows how', async () => {
  const isEnabled = new CorePromisedValue<boolean>();
  addHandler('html', { componentData: { title: 'A better title' } }, isEnabled);
  // Three titles compete: "A title" from the handler, "Another title" from extraData and "A better
  // title" from componentData. The component spreads them in this order, so the last one wins.
  const block = await show(CoreBlockComponent, { block: html('<p>Hello</p>'), extraData: { title: 'Another title' } });
  expect(textOf(block)).toBe('');

  isEnabled.resolve(true);
  await vi.waitFor(() => expect(textOf(block)).toMatch(/A better title.*Hello/s));
  expect((block.nativeElement as HTMLElement).querySelector('.some-block #block-5')).toBeTruthy();

  // For a hidden block, ngOnChanges looks nothing up and leaves the old data in the component, yet
  // the text must go.
  block.componentRef.setInput('block', { ...html('<p>Gone</p>'), visible: false });
  await vi.waitFor(() => expect(textOf(block)).toBe(''));
});

@Component({ template: '' })
class TestBlockComponent extends CoreBlockBaseComponent {
  loads = 0;

  constructor() {
    super('TestBlockComponent');
  }

  protected override async fetchContent(): Promise<void> {
    this.loads++;
  }
}

test('a block reads its settings once, and loads one thing at a time', async () => {
  const record: CoreBlockRecord = {
    name: 'x',
    configs: [
      { name: 'layouts', value: '"card,list"' },
      { name: 'size', value: '7' },
      { name: 'odd', value: '{' },
    ],
  };
  // The first component parses the values in the record itself: '7' becomes the number 7, while
  // '{' is no valid JSON and stays as it is. The second finds configsRecord and changes nothing.
  const { componentInstance } = await show(TestBlockComponent, { block: record });
  await show(TestBlockComponent, { block: record });
  expect(record.configs?.map(({ value }) => value)).toEqual(['card,list', 7, '{']);
  // Both views share the same objects, so a change to a setting shows in either.
  expect(record.configsRecord?.['size']).toBe(record.configs?.[1]);

  // The first load came from ngOnInit. The first reload sets loaded to false before it waits, so
  // the second returns at once: 1 + 1 = 2.
  await Promise.all([componentInstance.reloadContent(), componentInstance.reloadContent()]);
  expect(componentInstance.loads).toBe(2);
});

test('blocks that stay keep their records, and get their new texts there', () => {
  const blocks = (order: string): CoreBlockRecord[] => [
    { name: 'html', instanceid: 1, contents: { content: order } },
    { name: 'myoverview', instanceid: 2, configs: [{ name: 'order', value: order }] },
    { name: 'timeline', instanceid: 3, configs: [{ name: 'days', value: '"7"' }] },
  ];
  const before = blocks('a');
  const now = keepBlocks(before, blocks('b'));
  // Texts don't count in the comparison, so the html block keeps its record although its content
  // changed. The order of myoverview went from "a" to "b", which makes it a new record.
  expect(now.map((block, index) => block === before[index])).toEqual([true, false, true]);
  expect(now[0].contents?.content).toBe('b');
  // The records in now have been read before and must not be parsed again: the text "7" of
  // timeline would become the number 7, and its record would no longer match.
  const later = keepBlocks(now, blocks('b'));
  expect(later.map((block, index) => block === now[index])).toEqual([true, true, true]);
});

test('a title opens the page of its block', async () => {
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const { componentInstance } = await show(CoreBlockOnlyTitleComponent, { title: 'Calendar' });
  // There is no link yet, so this must not navigate. The single call expected at the end proves
  // it.
  await componentInstance.gotoBlock();
  Object.assign(componentInstance, {
    link: 'calendar',
    linkParams: { courseId: 2 },
    navOptions: { preferCurrentTab: false },
  });
  await componentInstance.gotoBlock();
  expect(navigate.mock.calls).toEqual([['calendar', { preferCurrentTab: false, params: { courseId: 2 } }]]);
});

test('the drawer leaves out empty texts, and reads the blocks again when pulled', async () => {
  addHandler('html');
  const course = demoSite.courses.find(({ id }) => id === BRIDGES)!;
  // The markup isn't empty, but holds just a space that can't be seen, so the drawer must judge by
  // the visible text.
  course.blocks = [{ id: 1, name: 'html', title: 'Nothing', content: '<p>&nbsp;</p>' }];
  const drawer = await show(CoreBlockSideBlocksComponent, { contextLevel: 'course', instanceId: BRIDGES });
  await vi.waitFor(() =>
    expect(drawer.nativeElement).toHaveProperty('innerHTML', expect.stringContaining('core-empty-box')),
  );

  course.blocks.push({ id: 2, name: 'html', title: 'Something', content: '<p>Boots</p>' });
  // Automatic change detection follows work in the Angular zone, and the test itself runs outside
  // it.
  await drawer.ngZone!.run(() => drawer.componentInstance.doRefresh());
  await vi.waitFor(() => expect(textOf(drawer)).toContain('Boots'));
});

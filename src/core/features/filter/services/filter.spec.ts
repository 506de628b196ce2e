/*
 * Drives the filter services against a demo site and checks two things in each area: the text that
 * comes out, and which requests went to the site to get it. `useFilters` sets up the site,
 * registers the handlers and logs in, and its `asked` reads the requests back from what the site
 * received. Handlers that add their own name to the text make the order of filtering visible in
 * the result. The request lists matter as much as the texts, because they show when an answer came
 * from memory or storage instead of the site.
 */
import { expect, it, vi } from 'vitest';
import { siteFilters } from '../../../../../demo-site/functions/filter';
import type { DemoSite } from '../../../../../demo-site/site';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import type { FormRecord } from '@/protocol';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import type { CoreFilterFormatTextOptions, CoreFilterRecord } from '../types';
import { CoreFilter } from './filter';
import { CoreFilterDelegate } from './filter-delegate';
import { CoreFilterHelper } from './filter-helper';
import { CoreFilterDefaultHandler } from './handlers/default-filter';

const FUNCTION = 'core_filters_get_available_in_context';

/**
 * A filter that adds "+" and its name to the text, so "x" becomes "x+a". A test can pass another
 * function, or make the filter decline every text with `applies`.
 */
class Handler extends CoreFilterDefaultHandler {
  constructor(
    override filterName: string,
    override filter: (text: string) => string = (text) => `${text}+${filterName}`,
    private readonly applies = true,
  ) {
    super();
    // Set after `super()`, because the field initialisers of the base class run there and would
    // overwrite it. A site switches off a single filter by this name, as in
    // "CoreFilterDelegate_Testa".
    this.name = `Test${filterName}`;
  }

  override shouldBeApplied(): boolean {
    return this.applies;
  }
}

/** Creates a site whose filters have these handlers in the app. Also answers for which contexts the site was asked. */
async function useFilters(handlers: Handler[], prepare?: (demoSite: DemoSite) => void) {
  // The site is prepared before the login, so that the requests which follow already meet the
  // changed filters and disabled features.
  const demoSite = await useDemoSite();
  prepare?.(demoSite);
  await initializeDatabases();
  handlers.forEach((handler) => CoreFilterDelegate.registerHandler(handler));
  const site = await logIn(demoSite, 'student');
  // Turns each request into one string: the contexts course 5 and course 3 become "course 5,course
  // 3". This relies on the level coming before the id in each context.
  const asked = (): string[] =>
    demoSite.received
      .filter(({ name }) => name === FUNCTION)
      .map(({ params }) =>
        (params['contexts'] as FormRecord[]).map((context) => Object.values(context).join(' ')).join(),
      );
  return { demoSite, site, asked };
}

/**
 * By default, the filter is on both in its context and in the one above.
 */
const record = (filter: string, localstate = 1, inheritedstate = 1): CoreFilterRecord => ({
  contextid: 1,
  contextlevel: 'course',
  instanceid: 2,
  filter,
  localstate,
  inheritedstate,
});

// A local state of 0 inherits, so the second number decides; 1 and -1 win over whatever is
// inherited.
it.each([
  [0, 1, true],
  [0, -1, false],
  [1, -1, true],
  [-1, 1, false],
])('a filter with the states %i and %i is applied: %s', async (local, inherited, applied) => {
  await useFilters([new Handler('a')]);
  expect(await CoreFilterDelegate.filterText('x', [record('a', local, inherited)])).toBe(applied ? 'x+a' : 'x');
});

it('applies filters in the order of the site, whatever becomes of one of them', async () => {
  const fail = (): never => {
    throw new Error('no');
  };
  await useFilters([
    new Handler('a'),
    new Handler('empty', () => ''),
    new Handler('fails', fail),
    new Handler('b'),
    new Handler('idle', undefined, false),
  ]);
  // The list starts with "b" although "a" was registered first, so "x+b+a" proves that the order
  // of the records counts. The empty result, the idle handler, the error and the filter without a
  // handler each leave the text as it was.
  const filters = ['b', 'empty', 'idle', 'fails', 'unknown', 'a'].map((name) => record(name));
  expect(await CoreFilterDelegate.filterText('x', filters)).toBe('x+b+a');
  // The last argument names filters to skip. The "nolink" tags are gone from the result, however
  // they are capitalised.
  expect(await CoreFilterDelegate.filterText('<NOLINK>x</nolink>', filters, {}, ['a', 'b'])).toBe('x');
  expect(await CoreFilterDelegate.shouldBeApplied([record('idle', -1), record('unknown')], {})).toBe(false);
});

it('filters, cleans, shortens and marks a text in this order', async () => {
  // The filter adds the word "high", which is marked at the end, so marking has to see the
  // filtered text. Shortening to 12 comes before marking, so the mark tags neither use up
  // characters nor get cut.
  await useFilters([new Handler('a', (text) => text.replace('tide', '<b>high tide</b>'))]);
  const options = { contextLevel: 'course', clean: true, singleLine: true, shortenLength: 12, highlight: 'high' };
  expect(await CoreFilter.formatText('<p>The tide</p><p>comes</p>', options, [record('a')])).toBe(
    'The <mark>high</mark>…',
  );
  // Without a context level no filter is applied, even if records are passed.
  expect([await CoreFilter.formatText(undefined), await CoreFilter.formatText('tide', {}, [record('a')])]).toEqual([
    '',
    'tide',
  ]);
});

it('asks for the site home when it wants to know about the whole site', async () => {
  const { asked, site } = await useFilters([]);
  const system = { contextlevel: 'system', instanceid: 0 };
  const home = { contextlevel: 'course', instanceid: 1 };
  // The request is for course 1, and its records are rewritten for the system: the local state is
  // 1 here, while the same filter has 0 in the site home below.
  const alone = await CoreFilter.getAvailableInContexts([system]);
  expect(alone['system'][0][0]).toEqual({
    ...system,
    contextid: -1,
    filter: 'displayh5p',
    localstate: 1,
    inheritedstate: 1,
  });

  // The system list is already in memory, but the site home isn't, so the whole list is looked up
  // again. Both calls send just the site home and therefore share one cache key.
  const both = await CoreFilter.getAvailableInContexts([system, home]);
  expect(both['system'][0]).toEqual(alone['system'][0]);
  expect(both['course'][1][0]).toEqual({
    ...home,
    contextid: 101,
    filter: 'displayh5p',
    localstate: 0,
    inheritedstate: 1,
  });
  expect(asked()).toEqual(['course 1']); // the second answer was stored
  expect(CoreFilter.getAvailableInContextsCacheKey([home])).toBe(
    'qzFilter:availableInContexts:[{"contextlevel":"course","instanceid":1}]',
  );

  // The lists in memory have to be dropped as well, or the next call would return before it
  // reaches the site. The request can go out in the background, so the test waits for it.
  await site.invalidateWsCache();
  await CoreFilter.getAvailableInContext('system', 0);
  await vi.waitFor(() => expect(asked()).toHaveLength(2));
});

it('goes on with old answers while there is no connection', async () => {
  const { asked, site } = await useFilters([]);
  await CoreFilter.getAvailableInContext('module', 7);
  // A negative delay makes the stored answer count as expired at once.
  vi.spyOn(site, 'getExpirationDelay').mockReturnValue(-1);
  playConnection('none');
  expect(await CoreFilter.getAvailableInContext('module', 7)).toHaveLength(8);
  expect(asked()).toEqual(['module 7']);
});

it('asks once for all texts of a course', async () => {
  const { asked } = await useFilters([new Handler('multilang')]);
  // The four calls start without waiting for each other, and 211 occurs twice. After the question
  // about the site home, a single request covers the modules of course 2, including ones that no
  // text needs.
  const texts = [211, 212, 221, 211].map((id) =>
    CoreFilterHelper.getFiltersAndFormatText('x', 'module', id, { courseId: 2 }),
  );
  expect((await Promise.all(texts)).map(({ text, filters }) => [text, filters.length])).toEqual(
    Array(4).fill(['x+multilang', 8]),
  );
  expect(asked()).toEqual(['course 1', expect.stringMatching(/^module 201,.*module 221/)]);
});

it('filters the names in a list of courses, also of those that the user is not in', async () => {
  const { asked } = await useFilters([new Handler('multilang')]);
  // Courses 2 and 3 are the user's own and share one request for all own courses; the other four
  // get one request each.
  const texts = [91, 2, 92, 93, 3, 94].map((id) => CoreFilterHelper.getFiltersAndFormatText('x', 'course', id));
  expect((await Promise.all(texts)).map(({ text }) => text)).toEqual(Array(6).fill('x+multilang'));
  const ownCourses = 'course 5,course 3,course 2,course 1';
  // each answer is stored for its course alone, as a download needs it
  expect(asked()).toEqual(['course 1', 'course 91', ownCourses, 'course 92', 'course 93', 'course 94']);
});

// The columns are the site's settings, the number of filters returned, the resulting `filter`
// option and the requests. With the whole feature disabled, nothing is requested, yet two records
// come back, as many as there are handlers.
it.each<[string, Partial<{ names: string[]; disabled: string }>, number, boolean, string[]]>([
  ['has nothing for the app to do', { names: ['glossary'] }, 0, false, ['course 1']],
  ['keeps its filters to itself', { disabled: 'CoreFilterDelegate' }, 2, true, []],
  ['has switched one filter off', { names: ['a'], disabled: 'CoreFilterDelegate_Testa' }, 0, false, ['course 1']],
])('a site that %s', async (_, { names, disabled }, count, filter, requests) => {
  const { asked } = await useFilters([new Handler('a'), new Handler('glossary', undefined, false)], (demoSite) => {
    if (names) demoSite.state(siteFilters).names = names;
    if (disabled) demoSite.disabledFeatures = [disabled];
  });
  // `getFilters` writes its decision into this object, so the test keeps it and reads `filter`
  // afterwards.
  const options: CoreFilterFormatTextOptions = {};
  expect(await CoreFilterHelper.getFilters('module', 211, options)).toHaveLength(count);
  expect([options.filter, asked()]).toEqual([filter, requests]);
});

it("shows a text as it is when the filters can't be had", async () => {
  const { demoSite } = await useFilters([new Handler('a')]);
  // The error reaches neither the caller nor the text: the result has an empty list of filters.
  demoSite.failNext('invalidrecord', { functionName: FUNCTION });
  expect(await CoreFilterHelper.getFiltersAndFormatText('x', 'user', 5)).toEqual({ text: 'x', filters: [] });
});

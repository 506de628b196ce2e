/*
 * Tests meeting rooms against the demo site, with a student logged in who is added to the practice
 * course before each test. Some tests call the service, the handler or the reader of recordings
 * directly. Others use `show`, which creates the index component and waits until it has loaded,
 * and then change its group or the site's data to see what it keeps.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { groups } from '../../../../demo-site/data/groups';
import type { DemoSite } from '../../../../demo-site/site';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulesHelper } from '@/core/features/course/services/course-helper/modules';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { BRIDGES, modulesOf } from '@/core/features/course/testing';
import { REMINDERS_SITE_SCHEMA } from '@/core/features/reminders/services/reminders/schema';
import { CoreSitePlugins } from '@/core/features/siteplugins/services/siteplugins';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonModBBBModule } from './bigbluebuttonbn.module';
import { AddonModBBBComponentsModule, AddonModBBBIndexComponent } from './components/components.module';
import { ADDON_MOD_BBB_COMPONENT } from './constants';
import { AddonModBBB, AddonModBBBService } from './services/bigbluebuttonbn';
import { AddonModBBBModuleHandler } from './services/handlers/module';
import { readRecordings } from './services/recordings';
import type { AddonModBBBMeetingInfo } from './types';

const PRACTICE = 90;
const MEETING = 9383;
const FULL = 9385;
/**
 * Here the instance id is the course module id plus 1000: 9383 gives 10383. `FULL + 1000` below
 * follows the same rule.
 */
const INSTANCE = MEETING + 1000;
let demoSite: DemoSite, site: CoreSite;

beforeEach(async () => {
  // Has to come first, as TestBed takes no more configuration once something has been injected.
  TestBed.configureTestingModule({ imports: [AddonModBBBModule, AddonModBBBComponentsModule] });
  ({ demoSite, site } = await useLoggedInSite('student', { schemas: [...COURSE_SCHEMAS, REMINDERS_SITE_SCHEMA] }));
  demoSite.courses.find(({ id }) => id === PRACTICE)!.students.push('student');
});

it('keeps one answer on a meeting, however it was asked for', async () => {
  expect((await AddonModBBB.getMeetingInfo(INSTANCE)).participantcount).toBe(4);
  await AddonModBBB.getJoinUrl(MEETING);
  // Still 4 after joining, as the stored answer is used. Only `updateCache` asks the site again
  // and gets 5, and that answer then replaces the stored one, so the plain call after it gives 5
  // too.
  expect((await AddonModBBB.getMeetingInfo(INSTANCE)).participantcount).toBe(4);
  expect((await AddonModBBB.getMeetingInfo(INSTANCE, 0, { updateCache: true })).participantcount).toBe(5);
  expect(await AddonModBBB.getMeetingInfo(INSTANCE)).toMatchObject({
    participantcount: 5,
    features: { showroom: true },
  });
  await expect(AddonModBBB.getJoinUrl(FULL)).rejects.toThrow('Nobody else can join.');
});

async function show(id: number, courseId = PRACTICE): Promise<AddonModBBBIndexComponent> {
  const fixture = TestBed.createComponent(AddonModBBBIndexComponent);
  const component = fixture.componentInstance;
  const module = (await modulesOf(courseId, 'bigbluebuttonbn')).find((candidate) => candidate.id === id)!;
  // Set before change detection starts, because that runs the component's init, which needs both.
  Object.assign(component, { module, courseId });
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(component.showLoading).toBe(false));
  return component;
}

it('tells people that a room is full only when exactly that is so', async () => {
  expect((await show(FULL)).meetingInfo?.statusmessage).toMatch(/^The room is full/);
  // With room for 9 the meeting isn't full any more, but the site still lets nobody in. So the
  // message must not speak of a full room.
  demoSite.module(FULL).module.record!['userlimit'] = 9;
  // Without this, the second `show` could use the stored answer from before the change.
  await AddonModBBB.invalidateAllGroupsMeetingInfo(FULL + 1000);
  expect((await show(FULL)).meetingInfo?.statusmessage).toBe('Nobody else can join.');
});

it("stays with the group that it shows when another one can't be had", async () => {
  demoSite.module(244).module.groupmode = 1;
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  const room = await show(244, BRIDGES);
  const { meetingInfo, recordings } = room;
  expect([room.groupId, !!meetingInfo, !!recordings]).toEqual([5, true, true]);
  // Only the recordings of the other group fail. The component must then take over nothing of that
  // group, not even its meeting.
  demoSite.failNext('restrictedcontextexception', { functionName: 'mod_bigbluebuttonbn_get_recordings' });
  await room.groupChanged(7);
  // Compares by identity: the room must keep the very objects that it had, and not load equal ones
  // again. The error is shown once.
  expect([
    room.groupId,
    room.meetingInfo === meetingInfo,
    room.recordings === recordings,
    showError.mock.calls.length,
  ]).toEqual([5, true, true, 1]);
  // The failure was set for one call only, so the same change of group now works.
  await room.groupChanged(7);
  expect(room.groupId).toBe(7);

  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  // Takes everybody out of all groups, so the refresh finds none for the student, and the group
  // goes from 7 to 0.
  demoSite.state(groups).forEach((group) => {
    group.members = [];
  });
  await room.doRefresh();
  expect([room.groupId, room.meetingInfo]).toEqual([0, undefined]); // a user who is in no group any more has no room
});

it('keeps to the group that was chosen last, though the answer for another one comes later', async () => {
  demoSite.module(244).module.groupmode = 1;
  const room = await show(244, BRIDGES);
  const late = new CorePromisedValue<AddonModBBBMeetingInfo>();
  // Only the first call gets the promise that is still open. The next one, for group 5, goes to
  // the real method.
  vi.spyOn(TestBed.inject(AddonModBBBService), 'getMeetingInfo').mockReturnValueOnce(late);
  // Not awaited yet: it can't finish before `late` is resolved, which happens only after the
  // second change.
  const first = room.groupChanged(7);
  await room.groupChanged(5);
  const { meetingInfo } = room;
  // The answer for group 7 arrives when group 5 is already shown. It must change neither the
  // meeting nor the loading state.
  late.resolve({ ...meetingInfo!, statusmessage: 'The other room' });
  await first;
  expect([room.groupId, room.meetingInfo === meetingInfo, room.showLoading]).toEqual([5, true, false]);
});

it("leaves itself to a plugin of the site where the app can't show meetings", async () => {
  const [module] = await modulesOf(PRACTICE, 'bigbluebuttonbn');
  const data = { title: 'From the plugin' };
  const plugin = {
    name: 'plugin',
    // Gives back the same object each time, so that `toBe` below can prove that the handler passes
    // it on untouched.
    getData: () => data,
    openActivityPage: vi.fn(),
  } as unknown as CoreCourseModuleHandler;
  expect([await AddonModBBBModuleHandler.isEnabled(), AddonModBBBModuleHandler.name]).toEqual([true, 'AddonModBBB']);
  // With the site's functions gone and no plugin set, the handler is off. Once the plugin is there
  // it is on again, under the plugin's name, and hands calls over with their arguments.
  vi.spyOn(site, 'wsAvailable').mockReturnValue(false);
  expect(await AddonModBBBModuleHandler.isEnabled()).toBe(false);

  CoreSitePlugins.setModuleHandlerInstance('bigbluebuttonbn', plugin);
  expect([await AddonModBBBModuleHandler.isEnabled(), AddonModBBBModuleHandler.name]).toEqual([true, 'plugin']);
  await AddonModBBBModuleHandler.openActivityPage(module, PRACTICE, { replace: true });
  expect(await AddonModBBBModuleHandler.getData(module, PRACTICE)).toBe(data);
  expect(plugin.openActivityPage).toHaveBeenCalledWith(module, PRACTICE, { replace: true });
});

it('opens the meeting when a reminder of it is tapped', async () => {
  const open = vi.spyOn(TestBed.inject(CoreCourseModulesHelper), 'navigateToModule').mockResolvedValue();
  const siteId = site.getId();
  // The `instanceId` of a reminder is the course module id here, and it reaches `navigateToModule`
  // unchanged.
  const data = { component: ADDON_MOD_BBB_COMPONENT, instanceId: MEETING, siteId };
  CoreLocalNotifications.notifyClick(data);
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(MEETING, { siteId }));
});

it("reads recordings out of the site's table", () => {
  // Only the two date columns have a formatter, and only they allow no HTML.
  const columns = ['playback', 'recording', 'notes', 'date', 'when', 'actionbar'].map((key) => ({
    key,
    label: key.toUpperCase(),
    allowHTML: !['date', 'when'].includes(key),
    ...(['date', 'when'].includes(key) && { formatter: 'customDate' }),
  }));
  // The name is the whole text of the cell, "First edit", while the detail has just the "First"
  // inside the link's span. The empty notes, the playback links, the action bar and the key
  // without a column are left out of the details. 'soon' is no number, so it stays as it is, while
  // 1700000000000 milliseconds become a date in 2023.
  const [{ name, playbacks, details }] = readRecordings({
    columns,
    data: '',
    parsedData: [
      {
        playback: '<a href="https://a" data-target="video">Video</a><a href="https://b">Other</a>',
        recording: '<a class="quickeditlink"><span>First</span> edit</a>',
        notes: '<p></p>',
        date: 1700000000000,
        when: 'soon',
        actionbar: 'x',
        unknown: 'y',
      },
    ],
  });
  expect([name, playbacks, details.map(({ label, value }) => [label, value])]).toEqual([
    'First edit',
    [
      { name: 'Video', url: 'https://a', icon: 'fas-video' },
      { name: 'Other', url: 'https://b', icon: 'fas-circle-play' },
    ],
    [
      ['RECORDING', 'First'],
      ['DATE', expect.stringContaining('2023')],
      ['WHEN', 'soon'],
    ],
  ]);
});

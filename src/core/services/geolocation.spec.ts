/*
 * Runs CoreGeolocation against fakes for the position reader, the permission diagnostics and the
 * app's pause and resume events. The fakes live at module level and read `statuses` and
 * `isEnabled` when they are called, so a test sets these before it asks for the coordinates.
 * Timers inside the fakes imitate the user who leaves the app and comes back.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { APP_LIFE, DIAGNOSTICS, PermissionStatus, POSITION } from '@/device';
import { type DeviceProfile, playDevice } from '@/device/profile';
import { CoreGeolocation, CoreGeolocationErrorReason } from './geolocation';

const { NOT_REQUESTED, DENIED_ONCE, DENIED_ALWAYS, GRANTED, GRANTED_WHEN_IN_USE } = PermissionStatus;
const COORDS = { latitude: 40.4, longitude: -3.7 };

/**
 * A plain Subject doesn't replay, so an event sent before the service listens is lost. That is why
 * the fakes send theirs from a timer.
 */
const pause = new Subject<void>();
const resume = new Subject<void>();
let statuses: PermissionStatus[], isEnabled: boolean;
const position = { getCurrentPosition: vi.fn() };
const diagnostics = {
  // Answers the statuses in turn and then repeats the last one. With NOT_REQUESTED followed by
  // GRANTED_WHEN_IN_USE, the check after the request sees the permission; with NOT_REQUESTED
  // alone, both checks see the same.
  getLocationAuthorizationStatus: async () => (statuses.length > 1 ? statuses.shift() : statuses[0]),
  requestLocationAuthorization: vi.fn(),
  isLocationEnabled: async () => isEnabled,
  switchToLocationSettings: vi.fn(),
};

beforeEach(() => {
  isEnabled = true;
  // The mocks are shared by the tests, so old calls and answers must go before calls are counted
  // again.
  position.getCurrentPosition.mockReset().mockResolvedValue({ coords: COORDS });
  // The request settles first and the app resumes in a later task, when the service has gone on to
  // wait for that.
  diagnostics.requestLocationAuthorization.mockReset().mockImplementation(async () => setTimeout(() => resume.next()));
  diagnostics.switchToLocationSettings.mockReset();
  TestBed.overrideProvider(POSITION, { useValue: position });
  TestBed.overrideProvider(DIAGNOSTICS, { useValue: diagnostics });
  TestBed.overrideProvider(APP_LIFE, { useValue: { pause, resume } });
});

// Each row has the statuses in the order of reading, the expected number of requests and the
// outcome. A second status that still isn't a grant ends in a refusal, not in another request.
it.each<[string, PermissionStatus[], number, 'coordinates' | 'refusal']>([
  ['was granted', [GRANTED], 0, 'coordinates'],
  ['is granted when asked', [NOT_REQUESTED, GRANTED_WHEN_IN_USE], 1, 'coordinates'],
  ['is refused when asked', [NOT_REQUESTED, DENIED_ONCE], 1, 'refusal'],
  ['was refused once', [DENIED_ONCE, GRANTED], 1, 'coordinates'],
  ['is left unanswered', [NOT_REQUESTED], 1, 'refusal'],
  ['was refused for good', [DENIED_ALWAYS], 0, 'refusal'],
])('asks as often as needed when the permission %s', async (_, given, requests, outcome) => {
  statuses = given;
  // The rejection becomes a plain value, so one assertion can check either the coordinates or the
  // reason of the error.
  const answer = await CoreGeolocation.getCoordinates().catch((error: unknown) => error);
  expect(answer).toMatchObject(
    outcome === 'coordinates' ? COORDS : { reason: CoreGeolocationErrorReason.PERMISSION_DENIED },
  );
  expect(diagnostics.requestLocationAuthorization).toHaveBeenCalledTimes(requests);
});

it.each<[DeviceProfile, boolean, number]>([
  ['android', true, 1],
  ['android', false, 1],
  ['ios', false, 0],
])(
  'sends the user to the settings where that is possible: on %s, turned on there: %s',
  async (device, turnsOn, visits) => {
    playDevice(device);
    // The permission is there from the start, so the outcome depends on the location services
    // alone.
    [statuses, isEnabled] = [[GRANTED], false];
    diagnostics.switchToLocationSettings.mockImplementation(() =>
      setTimeout(() => {
        // The switch has to change before the app resumes, because the service reads it again
        // right after that.
        isEnabled = turnsOn;
        resume.next();
      }),
    );
    const answer = await CoreGeolocation.getCoordinates().catch((error: unknown) => error);
    expect(answer).toMatchObject(turnsOn ? COORDS : { reason: CoreGeolocationErrorReason.LOCATION_NOT_ENABLED });
    expect(diagnostics.switchToLocationSettings).toHaveBeenCalledTimes(visits);
  },
);

it('tells a refusal by the device from its other failures', async () => {
  statuses = [GRANTED];
  // The code equals the error's own PERMISSION_DENIED, which makes it a refusal. Below, 3 differs
  // from 1, so the very same error object must come out.
  position.getCurrentPosition.mockRejectedValueOnce({ code: 1, PERMISSION_DENIED: 1 });
  await expect(CoreGeolocation.getCoordinates()).rejects.toMatchObject({
    reason: CoreGeolocationErrorReason.PERMISSION_DENIED,
  });
  const timeout = { code: 3, PERMISSION_DENIED: 1 };
  position.getCurrentPosition.mockRejectedValueOnce(timeout);
  await expect(CoreGeolocation.getCoordinates()).rejects.toBe(timeout);
});

it('gives up silently when iOS takes the question away with the app', async () => {
  playDevice('ios');
  // The request never settles, so the pause event alone can end the race. The timer starts here
  // already, but can't fire before the next line has subscribed.
  diagnostics.requestLocationAuthorization.mockReturnValue(new Promise(() => setTimeout(() => pause.next())));
  await expect(CoreGeolocation.requestLocationAuthorization()).rejects.toBeInstanceOf(CoreSilentError);
});

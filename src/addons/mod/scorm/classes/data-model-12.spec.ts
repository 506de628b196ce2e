/*
 * Exercises the SCORM 1.2 data model through the calls a package makes, and then its addition of
 * times directly. `create` builds a fresh model around a host that records saves and events in
 * memory, and opens the session, so a test can read and write at once. `set` and `get` pair the
 * answer of a call with the error code it left, while `saved`, `told` and `last` show what reached
 * the host. The model keeps its state between calls, so their order within a test matters.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AddonModScormPlayEvent } from '../constants';
import type { AddonModScormDataMap, AddonModScormTrack } from '../types';
import { AddonModScormDataModel12, type AddonModScormDataModelPackage } from './data-model-12';
import { addTime } from './data-model-12/time';

/**
 * Both the key of the user data and the current part. If the two differed, the model would start
 * an empty part and `START` would not be seen.
 */
const SCO = 5;
/**
 * The empty `lesson_status` becomes "not attempted" in the model, which therefore has a change to
 * send at the first commit. `credit` and `lesson_mode` are overwritten to suit the mode.
 */
const START: AddonModScormDataMap = {
  'cmi.core.student_id': 'ana',
  'cmi.core.student_name': 'Ana',
  'cmi.core.lesson_location': '',
  'cmi.core.credit': 'credit',
  'cmi.core.lesson_status': '',
  'cmi.core.entry': 'ab-initio',
  'cmi.core.score.raw': '',
  'cmi.core.score.max': '',
  'cmi.core.score.min': '',
  'cmi.core.total_time': '00:00:00',
  'cmi.core.lesson_mode': 'normal',
  'cmi.core.exit': '',
  'cmi.suspend_data': '',
  'cmi.launch_data': 'x=1',
  'cmi.comments': '',
  'cmi.student_data.mastery_score': '',
  'cmi.student_data.max_time_allowed': '',
  'cmi.student_data.time_limit_action': '',
  'cmi.student_preference.audio': '0',
  'cmi.student_preference.language': '',
  'cmi.student_preference.speed': '0',
  'cmi.student_preference.text': '0',
};

interface Options {
  start?: AddonModScormDataMap;
  /**
   * Keyed as the site keeps names, such as "cmi.objectives_0.id". For elements that `START` names,
   * the start value wins, even an empty one.
   */
  stored?: AddonModScormDataMap;
  /**
   * Without `scormStandard`, texts such as `cmi.suspend_data` may have 64000 characters; without
   * `autocommit`, no timer saves anything.
   */
  scorm?: Partial<AddonModScormDataModelPackage>;
  mode?: string;
  canSaveTracks?: boolean;
}

/** A data model that keeps what it saves and tells. `works` says whether the site, and the device, take it. */
function create({ start, stored = {}, scorm, mode, canSaveTracks }: Options = {}) {
  // One list for each call of `saveTracks`, even if it was refused or had nothing to send.
  const saved: AddonModScormTrack[][] = [];
  const told: string[] = [];
  // Looked up at each save, so a test can change it after the model is made.
  const works = { online: true, offline: true };
  const userData = { [SCO]: { scoid: SCO, userdata: stored, defaultdata: { ...START, ...start } } };
  const api = new AddonModScormDataModel12('site', { id: 1, ...scorm }, SCO, 1, userData, mode, false, canSaveTracks, {
    saveTracks: (_scoId, _attempt, tracks, offline) => {
      saved.push(tracks);
      return works[offline ? 'offline' : 'online'];
    },
    triggerEvent: (name) => void told.push(name),
  });
  // A test that calls `LMSInitialize` again without finishing first gets error 101.
  api.LMSInitialize('');
  // The array is filled from left to right, so the code belongs to the call just made.
  const set = (name: string, value: unknown): string[] => [api.LMSSetValue(name, value), api.LMSGetLastError()];
  const get = (name: string): string[] => [api.LMSGetValue(name), api.LMSGetLastError()];
  return {
    api,
    set,
    get,
    saved,
    told,
    works,
    // Throws if nothing has been saved yet; an empty save gives an empty object.
    last: () => Object.fromEntries(saved.at(-1)!.map(({ element, value }) => [element, value])),
  };
}

/** What each element is at the start, and what it takes and refuses. "r" can only be read, "w" only written. */
const ELEMENTS: [name: string, access: 'r' | 'w' | 'rw', start: string, good: unknown[], bad: unknown[]][] = [
  ['cmi._version', 'r', '3.4', [], []],
  [
    'cmi._children',
    'r',
    'core,suspend_data,launch_data,comments,objectives,student_data,student_preference,interactions',
    [],
    [],
  ],
  [
    'cmi.core._children',
    'r',
    'student_id,student_name,lesson_location,credit,lesson_status,entry,score,total_time,lesson_mode,exit,session_time',
    [],
    [],
  ],
  ['cmi.core.student_id', 'r', 'ana', [], []],
  ['cmi.core.student_name', 'r', 'Ana', [], []],
  ['cmi.core.lesson_location', 'rw', '', ['page 3', ''], ['x'.repeat(256)]],
  ['cmi.core.credit', 'r', 'credit', [], []],
  [
    'cmi.core.lesson_status',
    'rw',
    'not attempted',
    ['passed', 'completed', 'failed', 'incomplete', 'browsed'],
    ['not attempted', 'done', ''],
  ],
  ['cmi.core.entry', 'r', 'ab-initio', [], []],
  ['cmi.core.score._children', 'r', 'raw,min,max', [], []],
  ['cmi.core.score.raw', 'rw', '', [0, '100', '33.3'], ['101', '-1', 'many', '1x5', '0x5']],
  ['cmi.core.score.max', 'rw', '', ['100'], ['101']],
  ['cmi.core.score.min', 'rw', '', ['0'], ['-1']],
  ['cmi.core.total_time', 'r', '00:00:00', [], []],
  ['cmi.core.lesson_mode', 'r', 'normal', [], []],
  ['cmi.core.exit', 'w', '', ['time-out', 'suspend', 'logout', ''], ['quit']],
  ['cmi.core.session_time', 'w', '', ['00:01:30', '0000:00:59.9'], ['1:30', '00:01']],
  ['cmi.suspend_data', 'rw', '', ['x'.repeat(4096), 'two\nlines'], ['x'.repeat(4097)]],
  ['cmi.launch_data', 'r', 'x=1', [], []],
  ['cmi.comments', 'rw', '', ['Good'], ['x'.repeat(4097)]],
  ['cmi.comments_from_lms', 'r', '', [], []],
  ['cmi.evaluation.comments._count', 'r', '0', [], []],
  ['cmi.evaluation.comments._children', 'r', 'content,location,time', [], []],
  ['cmi.evaluation.comments.0.content', 'rw', '', ['Nice'], ['x'.repeat(256)]],
  ['cmi.evaluation.comments.0.location', 'rw', '', ['p1'], ['x'.repeat(256)]],
  ['cmi.evaluation.comments.0.time', 'rw', '', ['23:59:59'], ['now']],
  ['cmi.objectives._children', 'r', 'id,score,status', [], []],
  ['cmi.objectives._count', 'r', '0', [], []],
  ['cmi.objectives.0.id', 'rw', '', ['aim_1'], ['two words', 'é']],
  ['cmi.objectives.0.score.raw', 'rw', '', ['50'], ['500']],
  ['cmi.objectives.0.status', 'rw', '', ['passed', 'not attempted'], ['done']],
  ['cmi.student_data._children', 'r', 'mastery_score,max_time_allowed,time_limit_action', [], []],
  ['cmi.student_data.mastery_score', 'r', '', [], []],
  ['cmi.student_data.max_time_allowed', 'r', '', [], []],
  ['cmi.student_data.time_limit_action', 'r', '', [], []],
  ['cmi.student_preference._children', 'r', 'audio,language,speed,text', [], []],
  ['cmi.student_preference.audio', 'rw', '0', ['-1', '100'], ['-2', '101', '1.5']],
  ['cmi.student_preference.language', 'rw', '', ['en'], ['x'.repeat(256)]],
  ['cmi.student_preference.speed', 'rw', '0', ['-100'], ['-101']],
  ['cmi.student_preference.text', 'rw', '0', ['1'], ['2']],
  [
    'cmi.interactions._children',
    'r',
    'id,objectives,time,type,correct_responses,weighting,student_response,result,latency',
    [],
    [],
  ],
  ['cmi.interactions._count', 'r', '0', [], []],
  ['cmi.interactions.0.id', 'w', '', ['q1'], ['q 1']],
  ['cmi.interactions.0.objectives.0.id', 'w', '', ['aim'], ['an aim']],
  ['cmi.interactions.0.time', 'w', '', ['10:00:00.5'], ['10']],
  [
    'cmi.interactions.0.type',
    'w',
    '',
    ['true-false', 'choice', 'fill-in', 'matching', 'performance', 'sequencing', 'likert', 'numeric'],
    ['essay'],
  ],
  ['cmi.interactions.0.correct_responses.0.pattern', 'w', '', ['a'], ['x'.repeat(256)]],
  ['cmi.interactions.0.weighting', 'w', '', ['-100', '1.5'], ['101']],
  ['cmi.interactions.0.student_response', 'w', '', ['b'], ['x'.repeat(256)]],
  ['cmi.interactions.0.result', 'w', '', ['correct', 'wrong', 'unanticipated', 'neutral', '0.5'], ['right']],
  ['cmi.interactions.0.latency', 'w', '', ['00:00:10'], ['10 s']],
  ['nav.event', 'w', '', ['previous', 'continue'], ['next']],
];

it.each(ELEMENTS)('%s (%s)', (name, access, start, good, bad) => {
  // The rows with 256 and 4097 characters need the strict limits, or most of those texts would be
  // accepted.
  const { set, get } = create({ scorm: { scormStandard: 1 } });
  expect(get(name)).toEqual(access === 'w' ? ['', '404'] : [start, '0']);
  // Any text will do, as the access is checked before the format.
  if (access === 'r')
    expect(set(name, 'x')).toEqual(['false', /_(children|count|version)$/.test(name) ? '402' : '403']);
  // Rows with an index write to place 0 again and again: the first write extends the list, later
  // ones find the place there.
  for (const value of good) expect(set(name, value), String(value)).toEqual(['true', '0']);
  if (access === 'rw' && name !== 'cmi.comments') expect(get(name)).toEqual([String(good.at(-1)), '0']);
  // Different checks end in 405. For `cmi.core.score.raw`, "many" fails the format, "101" lies
  // outside 0#100, and "0x5" is refused for its letter, since `Number` would make 5 of it.
  for (const value of bad) expect(set(name, value), String(value)).toEqual(['false', '405']);
});

describe('calls', () => {
  it('are answered between start and end only', () => {
    const { api, set, get } = create();
    const code = (result: string): string[] => [result, api.LMSGetLastError()];
    expect(code(api.LMSInitialize(''))).toEqual(['false', '101']);
    // A wrong parameter is refused before the session is closed, so the next finish still
    // succeeds.
    expect(code(api.LMSFinish('x'))).toEqual(['false', '201']);
    expect(code(api.LMSFinish(''))).toEqual(['true', '0']);
    // A failed read gives an empty text, so only the code tells it from an empty value.
    expect([code(api.LMSFinish('')), code(api.LMSCommit('')), set('cmi.comments', ''), get('cmi.comments')]).toEqual([
      ['false', '301'],
      ['false', '301'],
      ['false', '301'],
      ['', '301'],
    ]);
    expect(code(api.LMSInitialize('x'))).toEqual(['false', '201']);
    // Asking for texts leaves the last code alone: the empty diagnostic still gives the 201 of the
    // call above.
    expect([
      api.LMSGetErrorString('301'),
      api.LMSGetErrorString('1'),
      api.LMSGetErrorString(''),
      api.LMSGetDiagnostic(''),
      api.LMSGetDiagnostic('7'),
    ]).toEqual(['Not initialized', '', '', '201', '7']);
  });

  // The code is the one for reading: 202 or 203 if the parent is an element, 201 if nothing is
  // known. "constructor" must not be found among the properties every object inherits, and "n"
  // stands for an index in the table alone.
  it.each([
    ['cmi.core.student_id._children', '202'],
    ['cmi.core.lesson_status._count', '203'],
    ['cmi.core.nothing', '201'],
    ['cmi.nothing._count', '201'],
    ['constructor', '201'],
    ['cmi.interactions.n.id', '201'],
    ['', '201'],
  ])('%s is no element', (name, code) => {
    const { set, get } = create();
    expect([get(name), set(name, 'x')]).toEqual([
      ['', code],
      ['false', '201'],
    ]);
  });

  it('numbers are kept as such, and comments one after the other', () => {
    const { set, get } = create();
    set('cmi.core.score.raw', '085');
    expect(get('cmi.core.score.raw')[0]).toBe('85');
    // An empty text clears the score. It has to skip the range check, where `Number` would turn it
    // into 0.
    expect([set('cmi.core.score.raw', ''), get('cmi.core.score.raw')]).toEqual([
      ['true', '0'],
      ['', '0'],
    ]);
    set('cmi.comments', 'a');
    set('cmi.comments', 'b');
    expect(get('cmi.comments')[0]).toBe('ab');
  });

  it('texts are as long as one likes, where the site doesn’t insist', () => {
    const { set } = create();
    expect([64000, 64001].map((length) => set('cmi.suspend_data', 'x'.repeat(length))[1])).toEqual(['0', '405']);
  });
});

describe('lists', () => {
  it('have no gaps', () => {
    const { set, get, api, last } = create();
    // Place 1 is beyond the count of 0, so the write is refused.
    expect(set('cmi.interactions.1.id', 'b')).toEqual(['false', '201']);
    set('cmi.interactions.0.id', 'a');
    // Both indexes are checked: interaction 0 is below its count of 1, which stays, while
    // objective 0 equals its count of 0 and raises it to 1.
    set('cmi.interactions.0.objectives.0.id', 'aim');
    expect(
      [
        'cmi.interactions._count',
        'cmi.interactions.0.objectives._count',
        'cmi.interactions.0.correct_responses._count',
      ].map((name) => get(name)[0]),
    ).toEqual(['1', '1', '0']);
    set('cmi.objectives.0.id', 'aim');
    expect(get('cmi.objectives.0.score._children')[0]).toBe('raw,min,max');
    api.LMSCommit('');
    // The commit also carries the lesson status, so this can't ask for an exact match.
    expect(last()).toMatchObject({
      'cmi.interactions_0.id': 'a',
      'cmi.interactions_0.objectives_0.id': 'aim',
      'cmi.objectives_0.id': 'aim',
    });
  });

  it('go on where they were, in whatever order they come', () => {
    // Sorted as text, "10" and "11" come before "2". The count has to be the highest index plus
    // one, not that of the last element seen.
    const ids = Array.from({ length: 12 }, (_, index) => String(index)).sort();
    const { get, api, last, saved } = create({
      stored: {
        ...Object.fromEntries(ids.map((index) => [`cmi.interactions_${index}.id`, `q${index}`])),
        'cmi.interactions_3.correct_responses_1.pattern': 'x',
        'cmi.objectives_0.id': 'aim',
      },
    });
    // Interaction 3 has a stored response at index 1 alone, which still makes a count of 2.
    expect(
      [
        'cmi.interactions._count',
        'cmi.interactions.3.correct_responses._count',
        'cmi.objectives._count',
        'cmi.objectives.0.id',
      ].map((name) => get(name)[0]),
    ).toEqual(['12', '2', '1', 'aim']);
    api.LMSCommit('');
    // Stored elements of lists have no saved value to compare with, so the first commit sends them
    // again; the second has nothing left.
    expect(last()['cmi.objectives_0.id']).toBe('aim');
    api.LMSCommit('');
    expect(saved.at(-1)).toEqual([]);
  });
});

describe('saving', () => {
  it('sends each change once, and the time of all sessions', () => {
    const { api, set, last, saved, told } = create();
    set('cmi.core.session_time', '00:10:00');
    api.LMSCommit('');
    // The session time is held back until the part is finished.
    expect(saved).toEqual([[{ element: 'cmi.core.lesson_status', value: 'not attempted' }]]);
    api.LMSFinish('');
    expect(last()).toEqual({ 'cmi.core.lesson_status': 'completed', 'cmi.core.total_time': '00:10:00.00' });
    api.LMSInitialize('');
    set('cmi.core.session_time', '00:05:00');
    api.LMSFinish('');
    // A successful finish has moved the first ten minutes into the total and reset the session
    // time, so 10 and 5 make 15. The status is unchanged and not sent again.
    expect(last()).toEqual({ 'cmi.core.total_time': '00:15:00.00' });
    expect(new Set(told)).toEqual(new Set([AddonModScormPlayEvent.UPDATE_TOC]));
  });

  // The mastery score is 80, so 79.5 fails and 80 passes. Without a score, or outside normal mode,
  // the status stays "completed". "suspend" keeps "incomplete", while "logout" lets the score
  // decide.
  it.each([
    ['normal', '79.5', 'failed'],
    ['normal', '80', 'passed'],
    ['browse', '79.5', 'completed'],
    ['normal', '', 'completed'],
    ['normal', '79.5', 'incomplete', 'suspend'],
    ['normal', '79.5', 'failed', 'logout'],
  ])('in %s mode, a score of %s means %s', (mode, score, status, exit = '') => {
    const { api, set, get, last } = create({ mode, start: { 'cmi.student_data.mastery_score': '80' } });
    set('cmi.core.score.raw', score);
    if (exit) set('cmi.core.lesson_status', 'incomplete');
    set('cmi.core.exit', exit);
    expect(get('cmi.core.credit')[0]).toBe(mode === 'normal' ? 'credit' : 'no-credit');
    api.LMSFinish('');
    expect(last()['cmi.core.lesson_status']).toBe(status);
  });

  it('goes offline for good when the site doesn’t take it', () => {
    const { api, saved, told, works } = create();
    works.online = false;
    expect(api.LMSCommit('')).toBe('true');
    // The refused online save counts too. The switch is told before the second try, the update
    // after it.
    expect([saved.length, told]).toEqual([2, [AddonModScormPlayEvent.GO_OFFLINE, AddonModScormPlayEvent.UPDATE_TOC]]);
    works.offline = false;
    // One more save, not two: once offline, the model doesn't try the site again.
    expect([api.LMSCommit(''), api.LMSGetLastError(), saved.length]).toEqual(['false', '101', 3]);
  });

  it('saves nothing for those who may not', () => {
    const { api, saved } = create({ canSaveTracks: false });
    // The package is told of success, though the host is never asked to save.
    expect([api.LMSCommit(''), api.LMSFinish(''), saved]).toEqual(['true', 'true', []]);
  });

  // A wish of the package goes before `auto`, and works without it.
  it.each([
    ['', true, AddonModScormPlayEvent.LAUNCH_NEXT_SCO],
    ['previous', true, AddonModScormPlayEvent.LAUNCH_PREV_SCO],
    ['continue', false, AddonModScormPlayEvent.LAUNCH_NEXT_SCO],
  ])('with "%s" (auto: %s), it goes on with %s', (next, auto, event) => {
    const { api, set, told } = create({ scorm: { auto } });
    // The format of `nav.event` refuses an empty text, so the first row leaves it unset.
    if (next) set('nav.event', next);
    api.LMSFinish('');
    expect(told).toEqual([event, AddonModScormPlayEvent.UPDATE_TOC]);
  });

  describe('by itself', () => {
    // The fake clock has to be there before a change starts the timer.
    beforeEach(() => void vi.useFakeTimers());
    afterEach(() => void vi.useRealTimers());

    it('commits a minute after a change, or when the player closes', () => {
      const { api, set, saved } = create({ scorm: { autocommit: true } });
      set('cmi.core.lesson_location', '1');
      vi.advanceTimersByTime(59999);
      expect(saved).toHaveLength(0);
      vi.advanceTimersByTime(1);
      expect(saved).toHaveLength(1);
      // The commit before has cleared the timer, so this change starts a new one.
      set('cmi.core.lesson_location', '2');
      api.commitPending();
      // A timer left running after `commitPending` would make a third save here.
      vi.advanceTimersByTime(60000);
      expect(saved).toHaveLength(2);
    });
  });
});

// Seconds carry over into minutes and hours: 59:59.5 and 0.75 s make 01:00:00.25. Hours may grow
// to three digits, and an empty time counts as zero.
it.each([
  ['00:59:59.5', '00:00:00.75', '01:00:00.25'],
  ['0000:00:00', '00:01:30', '00:01:30.00'],
  ['99:59:59.99', '00:00:00.01', '100:00:00.00'],
  ['', '00:00:01', '00:00:01.00'],
])('%s and %s are %s', (first, second, sum) => expect(addTime(first, second)).toBe(sum));

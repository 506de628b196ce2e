import type { AddonModScormDataMap, AddonModScormDataValue } from '../../types';

/**
 * An index in the name of an element: after a point as packages write it, or after an underscore as the site keeps it.
 */
const INDEX_PATTERN = '[._](\\d+).';
const ANY_INDEX = new RegExp(INDEX_PATTERN, 'g');

/** Whether an element belongs to a list. */
export const hasIndex = (name: string): boolean => name.search(ANY_INDEX) >= 0;
/** The name under which the table holds the element, as "cmi.objectives.n.id". */
export const toGenericName = (name: string): string => name.replace(ANY_INDEX, '.n.');
/** The name under which the site keeps the element, as "cmi.objectives_0.id". */
export const toStoredName = (name: string): string => name.replace(ANY_INDEX, '_$1.');
/** The name by which packages call the element, as "cmi.objectives.0.id". */
export const toDotName = (name: string): string => name.replace(ANY_INDEX, '.$1.');

export interface AddonModScormDataModelElement {
  /** What it has at the start; later what was saved last. */
  defaultvalue?: AddonModScormDataValue;
  /** Expression that a written value has to match. */
  format?: string;
  /** The lowest and the highest number, with "#" in between. */
  range?: string;
  /** Whether packages may read and write it. */
  mod: 'r' | 'w' | 'rw';
  /** Codes of the errors when they do what they may not. */
  readerror?: string;
  writeerror?: string;
  /** Only elements of lists. */
  pattern?: string;
}

export type AddonModScormDataModelTable = Record<string, AddonModScormDataModelElement>;

export const CORE_SCORE_CHILDREN = 'raw,min,max';
/** As long as the standard allows where the site doesn't insist on its limits. */
const LONG_TEXT = 64000;

const textUpTo = (length: number): string => `^[\\u0000-\\uFFFF]{0,${length}}$`;
const oneOf = (...values: string[]): string => values.map((value) => `^${value}$`).join('|');

const FEEDBACK = textUpTo(255);
const IDENTIFIER = '^[\\u0021-\\u007E]{0,255}$';
const TIME = '^([0-2]{1}[0-9]{1}):([0-5]{1}[0-9]{1}):([0-5]{1}[0-9]{1})(.[0-9]{1,2})?$';
const TIMESPAN = '^([0-9]{2,4}):([0-9]{2}):([0-9]{2})(.[0-9]{1,2})?$';
const INTEGER = '^-?([0-9]+)$';
const DECIMAL = '^-?([0-9]{0,3})(.[0-9]*)?$';
const STATUS = oneOf('passed', 'completed', 'failed', 'incomplete', 'browsed');
const OBJECTIVE_STATUS = oneOf('passed', 'completed', 'failed', 'incomplete', 'browsed', 'not attempted');
const EXIT = oneOf('time-out', 'suspend', 'logout', '');
const TYPE = oneOf('true-false', 'choice', 'fill-in', 'matching', 'performance', 'sequencing', 'likert', 'numeric');
const RESULT = `${oneOf('correct', 'wrong', 'unanticipated', 'neutral')}|^([0-9]{0,3})?(.[0-9]*)?$`;
const NAVIGATION = oneOf('previous', 'continue');

const SCORE = '0#100';

/**
 * All elements that a package can name.
 *
 * @param start What the site says the elements have at the start.
 * @param isStrict Whether texts are as short as the standard wants them.
 */
export function createTable(start: AddonModScormDataMap, isStrict: boolean): AddonModScormDataModelTable {
  const shortText = textUpTo(isStrict ? 255 : LONG_TEXT);
  const longText = textUpTo(isStrict ? 4096 : LONG_TEXT);
  const table: AddonModScormDataModelTable = {};
  const add = (name: string, element: AddonModScormDataModelElement): void => {
    table[name] = name.includes('.n.') ? { ...element, pattern: INDEX_PATTERN } : element;
  };
  const read = (name: string, defaultvalue?: AddonModScormDataValue): void =>
    add(name, { defaultvalue, mod: 'r', writeerror: /\._(?:children|count|version)$/.test(name) ? '402' : '403' });
  const write = (name: string, format: string, defaultvalue?: AddonModScormDataValue, range?: string): void =>
    add(name, { defaultvalue, format, range, mod: 'w', readerror: '404', writeerror: '405' });
  const both = (name: string, format: string, defaultvalue?: AddonModScormDataValue, range?: string): void =>
    add(name, { defaultvalue, format, range, mod: 'rw', writeerror: '405' });
  const readStart = (...names: string[]): void => names.forEach((name) => read(name, start[name]));
  const bothFromStart = (name: string, format: string, range?: string): void => both(name, format, start[name], range);

  read(
    'cmi._children',
    'core,suspend_data,launch_data,comments,objectives,student_data,student_preference,interactions',
  );
  read('cmi._version', '3.4');
  read(
    'cmi.core._children',
    'student_id,student_name,lesson_location,credit,lesson_status,entry,score,total_time,lesson_mode,exit,session_time',
  );
  readStart('cmi.core.student_id', 'cmi.core.student_name');
  bothFromStart('cmi.core.lesson_location', shortText);
  readStart('cmi.core.credit');
  bothFromStart('cmi.core.lesson_status', STATUS);
  readStart('cmi.core.entry');
  read('cmi.core.score._children', CORE_SCORE_CHILDREN);
  ['raw', 'max', 'min'].forEach((score) => bothFromStart(`cmi.core.score.${score}`, DECIMAL, SCORE));
  readStart('cmi.core.total_time', 'cmi.core.lesson_mode');
  write('cmi.core.exit', EXIT, start['cmi.core.exit']);
  write('cmi.core.session_time', TIMESPAN, '00:00:00');
  bothFromStart('cmi.suspend_data', longText);
  readStart('cmi.launch_data');
  bothFromStart('cmi.comments', longText);
  read('cmi.evaluation.comments._count', '0');
  read('cmi.evaluation.comments._children', 'content,location,time');
  both('cmi.evaluation.comments.n.content', shortText, '');
  both('cmi.evaluation.comments.n.location', shortText, '');
  both('cmi.evaluation.comments.n.time', TIME, '');
  read('cmi.comments_from_lms');

  read('cmi.objectives._children', 'id,score,status');
  read('cmi.objectives._count', '0');
  both('cmi.objectives.n.id', IDENTIFIER);
  read('cmi.objectives.n.score._children');
  ['raw', 'min', 'max'].forEach((score) => both(`cmi.objectives.n.score.${score}`, DECIMAL, '', SCORE));
  both('cmi.objectives.n.status', OBJECTIVE_STATUS);

  read('cmi.student_data._children', 'mastery_score,max_time_allowed,time_limit_action');
  readStart(
    'cmi.student_data.mastery_score',
    'cmi.student_data.max_time_allowed',
    'cmi.student_data.time_limit_action',
  );
  read('cmi.student_preference._children', 'audio,language,speed,text');
  bothFromStart('cmi.student_preference.audio', INTEGER, '-1#100');
  bothFromStart('cmi.student_preference.language', shortText);
  bothFromStart('cmi.student_preference.speed', INTEGER, '-100#100');
  bothFromStart('cmi.student_preference.text', INTEGER, '-1#1');

  read(
    'cmi.interactions._children',
    'id,objectives,time,type,correct_responses,weighting,student_response,result,latency',
  );
  read('cmi.interactions._count', '0');
  write('cmi.interactions.n.id', IDENTIFIER);
  read('cmi.interactions.n.objectives._count', '0');
  write('cmi.interactions.n.objectives.n.id', IDENTIFIER);
  write('cmi.interactions.n.time', TIME);
  write('cmi.interactions.n.type', TYPE);
  read('cmi.interactions.n.correct_responses._count', '0');
  write('cmi.interactions.n.correct_responses.n.pattern', FEEDBACK);
  write('cmi.interactions.n.weighting', DECIMAL, undefined, '-100#100');
  write('cmi.interactions.n.student_response', FEEDBACK);
  write('cmi.interactions.n.result', RESULT);
  write('cmi.interactions.n.latency', TIMESPAN);
  write('nav.event', NAVIGATION, '');
  return table;
}

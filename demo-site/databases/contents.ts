/*
 * Checks the values that a user sends for the fields of a database entry, and converts them into
 * the strings that entries keep. Both `check` and `store` go through the fields and gather the
 * items of each with `valuesOf`, so items for other fields are ignored. A field without items
 * gives undefined, which differs from a field sent empty: the first keeps its old value, the
 * second is overwritten. `store` tests nothing itself and relies on values that have passed
 * `check`. Uploaded files wait in a draft area of the user until `store` moves them.
 */
import type { AddonModDataFieldNotification } from '@/addons/mod/data/types';
import { draftArea } from '../data/files';
import type { CallContext } from '../function';
import { clean } from '../functions/comments';
import { contentFiles, nextId, type SiteContent, type SiteEntry, type SiteField } from './databases';

/** A value of an entry as the app sends it. */
export interface SentItem {
  fieldid: number;
  subfield: string;
  value: string;
}

type Values = Record<string, unknown>;

const MEGABYTE = 1_048_576;

/**
 * Values arrive as JSON: '"Lisbon"' becomes the text Lisbon, and '0' the number 0. An empty string
 * is no JSON and would make JSON.parse throw, so it is kept as it is.
 */
const parse = (value: string): unknown => (value ? JSON.parse(value) : '');
const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

/** The values of a field by subfield. */
export const valuesOf = (items: SentItem[], { id }: SiteField): Values | undefined => {
  const own = items.filter(({ fieldid }) => fieldid === id);
  return own.length ? Object.fromEntries(own.map(({ subfield, value }) => [subfield, parse(value)])) : undefined;
};

/**
 * Zero counts as filled, so 0 people or a latitude of 0 is accepted. That is why numbers are
 * compared with '' and undefined instead of being tested for truth.
 */
export function isFilled({ type }: SiteField, values: Values, { site, user }: CallContext): boolean {
  const isNumber = (value: unknown): boolean => value !== '' && value !== undefined;
  switch (type) {
    case 'checkbox':
    case 'multimenu':
      return Array.isArray(values['']) && values[''].length > 0;
    case 'date':
      return !!values['day'];
    case 'latlong':
      return isNumber(values['0']) && isNumber(values['1']);
    case 'file':
    case 'picture':
      return site.files.list(draftArea(user, Number(values['file']))).length > 0;
    case 'url':
      return !!values['0'];
    default:
      return isNumber(values['']);
  }
}

/** An error message if the site doesn't accept the values. */
function findMistake(field: SiteField, values: Values, { site, user }: CallContext): string | undefined {
  const { type, param1 = '', param3 } = field;
  const options = param1.split(/\r?\n/);
  if (type === 'number' && isNaN(Number(values['']))) return 'This is not a number.';
  if (type === 'url' && values['0'] && !/^https?:\/\//.test(textOf(values['0'])))
    return 'Web addresses begin with "https://".';
  if (type === 'latlong') {
    const [latitude, longitude] = [values['0'], values['1']].map((value) => (value === '' ? 0 : Number(value)));
    // The condition is negated to catch NaN as well: for "north", `NaN <= 90` is false and the
    // message appears, while `NaN > 90` would let it pass.
    if (!(Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180)) return 'There is no such place on earth.';
  }
  if (['checkbox', 'multimenu'].includes(type) && !(values[''] as string[]).every((option) => options.includes(option)))
    return 'This is none of the options.';
  const files = site.files.list(draftArea(user, Number(values['file'] ?? 0)));
  // The limit holds for each file, not for their sum. A param3 of "1048576" allows one megabyte;
  // an empty one becomes 0, so that 20 megabytes apply.
  return files.some(({ content }) => content.size > (Number(param3) || MEGABYTE * 20))
    ? 'This file is too big.'
    : undefined;
}

/** Error messages for all fields that have a mistake. */
export function check(
  fields: SiteField[],
  items: SentItem[],
  context: CallContext,
  isNew: boolean,
): AddonModDataFieldNotification[] {
  return fields.flatMap((field) => {
    const values = valuesOf(items, field);
    // Only a new entry must have items for each required field. In an existing one, a field that
    // wasn't sent keeps its value.
    if (!values)
      return field.required && isNew ? [{ fieldname: field.name, notification: 'You must supply a value here.' }] : [];
    const notification =
      field.required && !isFilled(field, values, context)
        ? 'You must supply a value here.'
        : findMistake(field, values, context);
    return notification ? [{ fieldname: field.name, notification }] : [];
  });
}

/** Stores the values that were sent. Fields for which there are none keep their old values. */
export function store(entry: SiteEntry, fields: SiteField[], items: SentItem[], context: CallContext): void {
  for (const field of fields) {
    const values = valuesOf(items, field);
    if (!values) continue;
    // An existing value is changed in place to keep its id, because the path of its files is built
    // from that id.
    const content = entry.contents.get(field.id) ?? { id: nextId(context.site), content: '' };
    entry.contents.set(field.id, content);
    storeValues(content, field, values, context);
  }
}

function storeValues(content: SiteContent, { type }: SiteField, values: Values, context: CallContext): void {
  switch (type) {
    case 'checkbox':
    case 'multimenu':
      content.content = (values[''] as string[]).join('##');
      break;
    case 'date':
      // Stored in seconds, at midnight UTC. Users count months from 1 and Date.UTC from 0: 9 May
      // 2026 is `Date.UTC(2026, 4, 9) / 1000`, or 1778284800.
      content.content = values['day']
        ? String(Date.UTC(Number(values['year']), Number(values['month']) - 1, Number(values['day'])) / 1000)
        : '';
      break;
    case 'latlong':
      Object.assign(content, { content: textOf(values['0']), content1: textOf(values['1']) });
      break;
    case 'url':
      content.content = textOf(values['0']);
      break;
    case 'file':
    case 'picture':
      content.content = takeFiles(content, Number(values['file']), context);
      if (type === 'picture') content.content1 = textOf(values['alttext']);
      break;
    case 'textarea':
      // The files are moved only for their effect here. The content is the HTML, not the name of a
      // file.
      takeFiles(content, Number(values['itemid']), context);
      Object.assign(content, { content: clean(textOf(values[''])), content1: textOf(values['content1']) });
      break;
    default:
      content.content = textOf(values['']);
  }
}

/** Replaces the files of a field by those in a draft area. Answers the name of the first one. */
function takeFiles(content: SiteContent, itemId: number, { site, user }: CallContext): string {
  const area = contentFiles(content);
  return site.files.takeDraft(user, itemId, area).at(0)?.path.slice(area.length) ?? '';
}

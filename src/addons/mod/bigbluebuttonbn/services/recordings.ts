/*
 * Converts table rows, whose cells may hold HTML, into plain objects for the template. The columns
 * are indexed by key first; each row then yields a name, the links of its playback cell and a list
 * of labelled details. Rows keep their order, and no state is held between calls.
 */
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { AddonModBBBRecordingPlaybackTypes as PlaybackTypes } from '../constants';
import type {
  AddonModBBBPlayback,
  AddonModBBBRecording,
  AddonModBBBRecordingRow,
  AddonModBBBRecordings,
  AddonModBBBRecordingsColumn,
} from '../types';

/** Columns with a place of their own, or for the site's pages only. */
const OTHER_COLUMNS = ['actionbar', 'playback'];

/**
 * Presentations have no entry, so they get the same general icon as an unknown type.
 */
const ICONS: Partial<Record<string, string>> = {
  [PlaybackTypes.NOTES]: 'far-file-lines',
  [PlaybackTypes.PODCAST]: 'fas-microphone-lines',
  [PlaybackTypes.SCREENSHARE]: 'fas-display',
  [PlaybackTypes.STATISTICS]: 'fas-chart-line',
  [PlaybackTypes.VIDEO]: 'fas-video',
};

/** Makes recordings out of a table that the site has made for its own pages. */
export function readRecordings({ columns, parsedData }: AddonModBBBRecordings): AddonModBBBRecording[] {
  // Partial, because a row may have a key for which the table has no column.
  const byKey = CoreUtils.arrayToObject(columns, 'key') as Partial<Record<string, AddonModBBBRecordingsColumn>>;
  return parsedData.map((row) => ({
    name: CoreTextUtils.cleanTags(String(row['recording'] ?? ''), { singleLine: true }),
    playbackLabel: byKey['playback']?.label ?? '',
    playbacks: readPlaybacks(String(row['playback'] ?? '')),
    details: readDetails(row, byKey),
    expanded: false,
  }));
}

function readPlaybacks(html: string): AddonModBBBPlayback[] {
  // Each link in the cell becomes one playback, so a cell without links gives an empty list. A
  // missing `href` becomes an empty string.
  return Array.from(CoreDomUtils.convertToElement(html).querySelectorAll('a'), (link) => ({
    name: link.textContent ?? '',
    url: link.getAttribute('href') ?? '',
    icon: getPlaybackIcon(link),
  }));
}

export function getPlaybackIcon(link: HTMLElement): string {
  // The type is read from the link's `data-target` attribute: "video" gives `fas-video`, while an
  // absent or unlisted value gives `fas-circle-play`.
  return ICONS[link.dataset['target'] ?? ''] ?? 'fas-circle-play';
}

function readDetails(
  row: AddonModBBBRecordingRow,
  columns: Partial<Record<string, AddonModBBBRecordingsColumn>>,
): AddonModBBBRecording['details'] {
  // Returning an empty list drops the cell, and a list of one keeps it. The details follow the
  // order of keys in the row, not that of the columns.
  return Object.entries(row).flatMap(([key, cell]) => {
    const column = columns[key];
    if (!column || cell === '' || OTHER_COLUMNS.includes(key)) return [];
    const value = readCell(cell, column);
    return value === undefined ? [] : [{ label: column.label, value, allowHTML: !!column.allowHTML }];
  });
}

/** The text of a cell; nothing when nobody would see anything in it. */
function readCell(
  cell: AddonModBBBRecordingRow[string],
  { formatter, allowHTML }: AddonModBBBRecordingsColumn,
): string | undefined {
  // `Number(null)` is 0 and would show as a date in 1970, hence the check for null. Numeric
  // strings are accepted, and a value that is not a number falls through to be shown as text.
  if (formatter === 'customDate' && cell !== null && !isNaN(Number(cell)))
    return CoreTimeUtils.userDate(Number(cell), 'core.strftimedaydate');
  // Null becomes an empty string here, not undefined, so its detail stays with an empty value.
  if (!allowHTML || typeof cell !== 'string') return String(cell ?? '');

  const element = CoreDomUtils.convertToElement(cell);
  const editLink = element.querySelector('.quickeditlink');
  // An image counts as content even without text. Markup around nothing but white space gives
  // undefined, and `readDetails` then leaves the whole detail out.
  if (!element.querySelector('img') && !element.textContent?.trim()) return undefined;
  // For a cell with a quick edit link, only the content of the first span inside that link is
  // kept, which leaves the link itself out. Without such a span the value is empty.
  return editLink ? (editLink.querySelector('span')?.innerHTML.trim() ?? '') : cell;
}

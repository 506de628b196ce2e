/** The codes of the date library (moment) for those of sites (strftime). */
export const FORMAT_REPLACEMENTS: Readonly<Record<string, string>> = {
  '%a': 'ddd',
  '%A': 'dddd',
  '%d': 'DD',
  '%e': 'D',
  '%j': 'DDDD',
  '%u': 'E',
  '%w': 'e',
  '%U': 'ww',
  '%V': 'WW',
  '%W': 'ww',
  '%b': 'MMM',
  '%B': 'MMMM',
  '%h': 'MMM',
  '%m': 'MM',
  '%C': '',
  '%g': 'GG',
  '%G': 'GGGG',
  '%y': 'YY',
  '%Y': 'YYYY',
  '%H': 'HH',
  '%k': 'H',
  '%I': 'hh',
  '%l': 'h',
  '%M': 'mm',
  '%p': 'A',
  '%P': 'a',
  '%r': 'hh:mm:ss A',
  '%R': 'HH:mm',
  '%S': 'ss',
  '%T': 'HH:mm:ss',
  '%X': 'LTS',
  '%z': 'ZZ',
  '%Z': 'ZZ',
  '%c': 'LLLL',
  '%D': 'MM/DD/YY',
  '%F': 'YYYY-MM-DD',
  '%s': 'X',
  '%x': 'L',
  '%n': '\n',
  '%t': '\t',
  '%%': '%',
};

/** Converts the codes in a format. All other text is put in brackets, which the library takes as literal text. */
export function convertPHPToMoment(format: unknown): string {
  if (typeof format !== 'string') return '';
  return format.replace(/%[^]?|[^%]+/g, (part) =>
    part.startsWith('%') ? (FORMAT_REPLACEMENTS[part] ?? part) : `[${part}]`,
  );
}

/**
 * Converts a format with which dates are shown. Some languages have another form of the month's name after the day. The
 * library only uses it if the format has "D MMMM", with a space that is no literal text.
 */
export function toDateFormat(format: string): string {
  return convertPHPToMoment(format).replace(/\[( +)\]/g, '$1');
}

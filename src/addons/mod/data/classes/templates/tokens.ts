import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModDataFieldRecord } from '../../types';

/** The values that replace the tokens in a template. */
export interface AddonModDataTokens {
  /** HTML that shows the field. */
  field(field: AddonModDataFieldRecord): string;
  /** Text for tokens inside of an HTML tag, for example in a class, where no HTML is possible. */
  fieldText?(field: AddonModDataFieldRecord): string;
  /** The id of the field's input. Only for forms. */
  fieldId?(field: AddonModDataFieldRecord): string;
  /** HTML for a token such as "##name##". With `undefined`, the token stays as it is. */
  other(name: string, isInTag: boolean): string | undefined;
}

/** Matches comments and tags. The HTML has been corrected before, so all attribute values are in double quotes. */
const TAGS = /(<!--[^]*?-->|<(?:"[^"]*"|[^">])*>)/;
const NOTHING = '(?!)';

/**
 * Fills in a template. Teachers write "[[Title]]" for a field, and "##more##" for an action or a detail of the entry.
 * "##otherfields##" stands for all fields that are not in the template. All tokens are replaced in one step, so that
 * text in an entry that looks like a token stays unchanged.
 */
export function replaceTokens(template: string, fields: AddonModDataFieldRecord[], tokens: AddonModDataTokens): string {
  const byName = new Map<string, AddonModDataFieldRecord>();
  for (const field of fields) {
    for (const name of spellings(field.name))
      if (!byName.has(name.toLowerCase())) byName.set(name.toLowerCase(), field);
  }
  const longestFirst = [...byName.keys()]
    .sort((a, b) => b.length - a.length)
    .map((name) => CoreTextUtils.escapeForRegex(name));
  const pattern = new RegExp(
    `\\[\\[(${longestFirst.join('|') || NOTHING})(?:#(id|name|description))?\\]\\]|##([a-z]+)##`,
    'gi',
  );

  const parts = template.split(TAGS);
  const isInTag = (index: number): boolean => index % 2 === 1;
  const placed = new Set(
    parts
      .filter((_, index) => !isInTag(index))
      .flatMap((part) =>
        [...part.matchAll(pattern)].map(([, name, detail]) =>
          name && !detail ? byName.get(name.toLowerCase()) : undefined,
        ),
      ),
  );
  const otherFields = (): string =>
    fields
      .filter((field) => !placed.has(field))
      .map((field) => `<p><strong>${CoreTextUtils.escapeHTML(field.name)}</strong></p><p>${tokens.field(field)}</p>`)
      .join('');

  return parts
    .map((part, index) =>
      part.replace(pattern, (token, name?: string, detail?: string, other?: string) => {
        const field = name && byName.get(name.toLowerCase());
        if (field) return describe(field, detail?.toLowerCase(), isInTag(index), tokens) ?? token;
        if (other?.toLowerCase() === 'otherfields') return isInTag(index) ? '' : otherFields();
        return tokens.other(other!.toLowerCase(), isInTag(index)) ?? token;
      }),
    )
    .join('');
}

function describe(
  field: AddonModDataFieldRecord,
  detail: string | undefined,
  isInTag: boolean,
  tokens: AddonModDataTokens,
): string | undefined {
  if (detail === 'id') return tokens.fieldId?.(field);
  if (detail === 'name') return CoreTextUtils.escapeHTML(field.name);
  if (detail === 'description') return CoreTextUtils.escapeHTML(field.description);
  return isInTag ? CoreTextUtils.escapeHTML(tokens.fieldText?.(field)) : tokens.field(field);
}

/** The ways in which a name can be written in a template: as plain text, and in HTML that was corrected. */
function spellings(name: string): Set<string> {
  const inText = CoreDomUtils.fixHtml(CoreTextUtils.escapeHTML(name));
  return new Set([name, inText, inText.replaceAll('"', '&quot;')]);
}

import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModDataFieldRecord } from '../../types';

/** What stands for the tokens of a template. */
export interface AddonModDataTokens {
  /** HTML that shows the field. */
  field(field: AddonModDataFieldRecord): string;
  /** The field inside of a tag, as for a class, where nothing can be shown. */
  fieldText?(field: AddonModDataFieldRecord): string;
  /** The id of the field's input, where there are inputs. */
  fieldId?(field: AddonModDataFieldRecord): string;
  /** HTML for "##name##". Without any, the token is left alone. */
  other(name: string, isInTag: boolean): string | undefined;
}

/** A comment or a tag. Templates are repaired before, so that values stand in double quotes. */
const TAGS = /(<!--[^]*?-->|<(?:"[^"]*"|[^">])*>)/;
const NOTHING = '(?!)';

/**
 * Fills in a template. Teachers write "[[Title]]" for a field and "##more##" for what can be done with an entry; "##otherfields##" are
 * the fields that the template doesn't have. Everything is replaced at once, so that nothing in an entry is ever taken for a token.
 */
export function replaceTokens(template: string, fields: AddonModDataFieldRecord[], tokens: AddonModDataTokens): string {
  const byName = new Map<string, AddonModDataFieldRecord>();
  for (const field of fields) {
    for (const name of spellings(field.name)) if (!byName.has(name.toLowerCase())) byName.set(name.toLowerCase(), field);
  }
  const longestFirst = [...byName.keys()].sort((a, b) => b.length - a.length).map((name) => CoreTextUtils.escapeForRegex(name));
  const pattern = new RegExp(`\\[\\[(${longestFirst.join('|') || NOTHING})(?:#(id|name|description))?\\]\\]|##([a-z]+)##`, 'gi');

  const parts = template.split(TAGS);
  const isInTag = (index: number): boolean => index % 2 === 1;
  const placed = new Set(parts.filter((_, index) => !isInTag(index)).flatMap((part) => (
    [...part.matchAll(pattern)].map(([, name, detail]) => name && !detail ? byName.get(name.toLowerCase()) : undefined)
  )));
  const otherFields = (): string => fields.filter((field) => !placed.has(field))
    .map((field) => `<p><strong>${CoreTextUtils.escapeHTML(field.name)}</strong></p><p>${tokens.field(field)}</p>`).join('');

  return parts.map((part, index) => part.replace(pattern, (token, name?: string, detail?: string, other?: string) => {
    const field = name && byName.get(name.toLowerCase());
    if (field) return describe(field, detail?.toLowerCase(), isInTag(index), tokens) ?? token;
    if (other?.toLowerCase() === 'otherfields') return isInTag(index) ? '' : otherFields();
    return tokens.other(other!.toLowerCase(), isInTag(index)) ?? token;
  })).join('');
}

function describe(field: AddonModDataFieldRecord, detail: string | undefined, isInTag: boolean, tokens: AddonModDataTokens): string | undefined {
  if (detail === 'id') return tokens.fieldId?.(field);
  if (detail === 'name') return CoreTextUtils.escapeHTML(field.name);
  if (detail === 'description') return CoreTextUtils.escapeHTML(field.description);
  return isInTag ? CoreTextUtils.escapeHTML(tokens.fieldText?.(field)) : tokens.field(field);
}

/** A name as people write it, and as it stands in HTML that was repaired. */
function spellings(name: string): Set<string> {
  const inText = CoreDomUtils.fixHtml(CoreTextUtils.escapeHTML(name));
  return new Set([name, inText, inText.replaceAll('"', '&quot;')]);
}

import { withoutSecrets } from '@/core/services/url-utils/secrets';
import { withoutRefusedCharacters } from '@/protocol';
import type { CoreWSTextParams } from './types';

type TextValue = CoreWSTextParams[string];

/**
 * Copies parameters, and converts all their values to text, also inside lists and objects. Properties without a value
 * are left out, and so is what would let the readers of a text open the user's files.
 *
 * @param cleanUnicode Whether to remove characters that some databases of sites can't store.
 * @returns Nothing if a text would be empty after that, as it is better not to send it at all.
 */
export function convertValuesToString(data: object, cleanUnicode = false): CoreWSTextParams | undefined {
  try {
    return convertRecord(data, cleanUnicode);
  } catch (error) {
    if (error === NOTHING_LEFT) return undefined;
    throw error;
  }
}

const NOTHING_LEFT = new Error('A text consists of refused characters only');

function convertRecord(data: object, cleanUnicode: boolean): CoreWSTextParams {
  const converted: CoreWSTextParams = {};
  for (const [name, value] of Object.entries(data)) {
    if (value !== null && value !== undefined) converted[name] = convertValue(value, cleanUnicode);
  }
  return converted;
}

function convertValue(value: unknown, cleanUnicode: boolean): TextValue {
  if (Array.isArray(value)) return value.map((member) => convertValue(member ?? '', cleanUnicode));
  if (typeof value === 'object' && value !== null) return convertRecord(value, cleanUnicode);

  const text = withoutSecrets(String(value));
  if (!cleanUnicode) return text;
  const cleaned = withoutRefusedCharacters(text);
  if (text.trim() && !cleaned.trim()) throw NOTHING_LEFT;
  return cleaned;
}

/** A number with what stands beside it; both null when there is no number where it has to be. */
export interface AddonQtypeCalculatedAnswer {
  answer: number | null;
  unit: string | null;
}

/** As people write powers of ten: "e3", "x10^3", "*10**3". */
const EXPONENT = /(?:e|E|(?:x|\*|×)10(?:\^|\*\*))([+-]?\d+)/;
const NUMBER = '[+-]?(?:\\d+(?:\\.\\d*)?|\\.\\d+)(?:e[-+]?\\d+)?';
const AT_START = new RegExp(`^${NUMBER}`);
const AT_END = new RegExp(`${NUMBER}$`);

/** @param unitsLeft Whether the unit stands before the number. When nobody has said, the answer tells. */
export function parseAnswer(text: string, unitsLeft?: boolean): AddonQtypeCalculatedAnswer {
  let number = text.replaceAll(' ', '').replace(EXPONENT, 'e$1');
  const hasThousands = number.includes('.') || number.split(',').length > 2;
  number = hasThousands ? number.replaceAll(',', '') : number.replace(',', '.');

  const found = unitsLeft
    ? AT_END.exec(number)
    : (AT_START.exec(number) ?? (unitsLeft === undefined ? AT_END.exec(number) : null));
  return found ? { answer: Number(found[0]), unit: number.replace(found[0], '') } : { answer: null, unit: null };
}

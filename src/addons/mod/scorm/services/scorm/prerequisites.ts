import { CoreError } from '@/core/classes/errors/error';
import type { AddonModScormDataMap } from '../../types';

/** How authors write a status, long and short. */
const STATUSES = new Map([
  ['passed', 'passed'],
  ['p', 'passed'],
  ['completed', 'completed'],
  ['c', 'completed'],
  ['failed', 'failed'],
  ['f', 'failed'],
  ['incomplete', 'incomplete'],
  ['i', 'incomplete'],
  ['browsed', 'browsed'],
  ['b', 'browsed'],
  ['not attempted', 'notattempted'],
  ['n', 'notattempted'],
]);

const OPERATORS = ['&', '|', '(', ')', '~'];
const SEPARATORS = /([&|()~\t])/;
/** As in "2*{A,B,C}". */
const COUNT = /^(\d+)\*\{(.*)\}$/s;
/** As in "A<>'failed'". */
const COMPARISON = /^(.+)(<>|=)(.+)$/s;

/** Values of the parts by their identifiers. */
export type AddonModScormTrackData = Map<string, AddonModScormDataMap>;

/**
 * Whether a user has done what has to be done before a part of a package. The condition is read, never run.
 *
 * @param prerequisites As "A&(B|~C)", with operands such as "A", "A=passed" and "2*{A,B,C}".
 * @throws CoreError When it is no condition.
 */
export function evalPrerequisites(prerequisites: string, trackData: AddonModScormTrackData): boolean {
  const tokens = prerequisites
    .replace(/&amp;/gi, '&')
    .split(SEPARATORS)
    .map((token) => token.trim())
    .filter((token) => token);
  if (!tokens.length) return false;

  const take = (token: string): boolean => tokens[0] === token && !!tokens.shift();
  const fail = (): never => {
    throw new CoreError(`The prerequisites "${prerequisites}" can't be read.`);
  };

  const readOperand = (): boolean => {
    if (take('~')) return !readOperand();
    if (take('(')) {
      const value = readAny();
      return take(')') ? value : fail();
    }
    const operand = tokens.shift();
    return operand === undefined || OPERATORS.includes(operand) ? fail() : evalOperand(operand, trackData);
  };
  const readAll = (): boolean => {
    let value = readOperand();
    // the operand is read first: after a false value, `&&` would skip it, and the reader would lose its place
    while (take('&')) value = readOperand() && value;
    return value;
  };
  const readAny = (): boolean => {
    let value = readAll();
    while (take('|')) value = readAll() || value;
    return value;
  };

  const value = readAny();
  return tokens.length ? fail() : value;
}

function evalOperand(operand: string, trackData: AddonModScormTrackData): boolean {
  const isDone = (identifier: string): boolean =>
    ['completed', 'passed'].includes(String(trackData.get(identifier.trim())?.['status']));

  const [, needed, identifiers] = COUNT.exec(operand) ?? [];
  if (needed) return identifiers.split(',').filter(isDone).length >= Number(needed);

  const [, identifier, operator, text] = COMPARISON.exec(operand) ?? [];
  if (!operator) return isDone(operand);
  const data = trackData.get(identifier.trim());
  const value = text.trim().replace(/['"]/g, '');
  return !!data && (operator === '=') === (data['status'] === (STATUSES.get(value) ?? value));
}

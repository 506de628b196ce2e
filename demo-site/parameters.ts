/*
 * Checks values that arrive as text, lists and records, and converts them to typed ones. A reader
 * gets a value and the name to show in an error, and either returns the converted value or throws.
 * The readers for lists and records call other readers with a longer name, so a failure deep
 * inside is reported with its whole path, such as `courses[0][id]`. Control passes from
 * `readParameters` to the reader of each member, and `recordOf` leads back to `readParameters` for
 * a nested record.
 */
import type { FormRecord, FormValue } from '@/protocol';
import { invalidParameter } from './refusal';

/** Reads a parameter. Fails if the value has another type. `name` is used in the error message. */
export type Parameter<T> = (value: FormValue | undefined, name: string) => T;
export type Parameters = Record<string, Parameter<unknown>>;
export type ValuesOf<P extends Parameters> = { [Name in keyof P]: ReturnType<P[Name]> };

/**
 * The return type `never` lets the readers use this as a branch of an expression without widening
 * their result type.
 */
const refuse = (name: string, expected: string, value: FormValue | undefined): never => {
  throw invalidParameter(
    value === undefined ? `${name} is missing` : `${name}: expected ${expected}, not ${JSON.stringify(value)}`,
  );
};

export const text: Parameter<string> = (value, name) =>
  typeof value === 'string' ? value : refuse(name, 'text', value);

/**
 * The pattern refuses text that `Number` alone would accept, such as "", "1.5" or "1e3".
 */
export const int: Parameter<number> = (value, name) =>
  typeof value === 'string' && /^-?\d+$/.test(value) ? Number(value) : refuse(name, 'a whole number', value);

/**
 * `Number('')` is 0, so empty text has to be ruled out separately.
 */
export const float: Parameter<number> = (value, name) =>
  typeof value === 'string' && value !== '' && !isNaN(Number(value)) ? Number(value) : refuse(name, 'a number', value);

export const flag: Parameter<boolean> = (value, name) => {
  if (value === 'true' || value === '1') return true;
  return value === 'false' || value === '0' ? false : refuse(name, 'true or false', value);
};

/**
 * `??` reacts only to a missing match, so an empty text among the candidates is still accepted.
 */
export const oneOf =
  <T extends string>(...values: T[]): Parameter<T> =>
  (value, name) =>
    values.find((candidate) => candidate === value) ?? refuse(name, `one of ${values.join(', ')}`, value);

export const listOf =
  <T>(item: Parameter<T>): Parameter<T[]> =>
  (value, name) =>
    Array.isArray(value)
      ? value.map((member, index) => item(member, `${name}[${index}]`))
      : refuse(name, 'a list', value);

export const recordOf =
  <P extends Parameters>(members: P): Parameter<ValuesOf<P>> =>
  (value, name) => {
    // An empty list passes as a record without members. Its members are then read as undefined:
    // optional ones get their default, the others are refused as missing.
    if (typeof value !== 'object' || (Array.isArray(value) && value.length)) return refuse(name, 'a record', value);
    return readParameters(value as FormRecord, members, name);
  };

/** A parameter that can be left out. */
export function optional<T>(type: Parameter<T>): Parameter<T | undefined>;
export function optional<T>(type: Parameter<T>, otherwise: T): Parameter<T>;
export function optional<T>(type: Parameter<T>, otherwise?: T): Parameter<T | undefined> {
  // Only undefined leads to the default. Empty text still goes to the inner reader, so
  // `optional(int)` refuses "".
  return (value, name) => (value === undefined ? otherwise : type(value, name));
}

/** Reads all parameters of a function, or all members of an object. Fails if there is an unknown one. */
export function readParameters<P extends Parameters>(params: FormRecord, members: P, parent?: string): ValuesOf<P> {
  const nameOf = (name: string): string => (parent ? `${parent}[${name}]` : name);
  // Looks at own members only, so that an inherited name such as `toString` counts as unknown too.
  const unknown = Object.keys(params).find((name) => !Object.hasOwn(members, name));
  if (unknown !== undefined) throw invalidParameter(`${nameOf(unknown)} is no parameter`);

  // Goes through the expected members, not the received ones. That way a missing parameter reaches
  // its reader as undefined, and the reader decides whether that is allowed.
  return Object.fromEntries(
    Object.entries(members).map(([name, type]) => [name, type(params[name], nameOf(name))]),
  ) as ValuesOf<P>;
}

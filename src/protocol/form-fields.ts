/** A value that a form can carry: text, and lists and records of it. */
export type FormValue = string | FormValue[] | { [name: string]: FormValue };
export type FormRecord = Record<string, FormValue>;

/** Whatever can be written as text. `undefined` and `null` are left out. */
export type FormSource = string | number | boolean | null | undefined | readonly FormSource[] | { readonly [name: string]: FormSource };

/**
 * Writes parameters as form fields: a list or record becomes one field for each value in it, as `name[0][key]`.
 * An empty list keeps its place as `name[]`, as a form would lose it.
 */
export function toFormFields(params: Readonly<Record<string, FormSource>>): URLSearchParams {
  const fields = new URLSearchParams();
  const add = (name: string, value: FormSource): void => {
    if (value === undefined || value === null) return;
    if (typeof value !== 'object') return fields.append(name, String(value));
    const members = Object.entries(value as Record<string, FormSource>);
    if (!members.length) fields.append(`${name}[]`, '');
    for (const [key, member] of members) add(`${name}[${key}]`, member);
  };
  for (const [name, value] of Object.entries(params)) add(name, value);

  return fields;
}

/** Reads what `toFormFields` wrote. */
export function fromFormFields(fields: Iterable<[string, string]>): FormRecord {
  const root = newBranch();
  for (const [field, value] of fields) {
    const keys = field.split(/\]\[|\[|\]$/).filter((key, index, all) => index < all.length - 1 || key || all.length === 1);
    let branch = root;
    for (const key of keys.slice(0, -1)) {
      const next = branch[key];
      branch = isBranch(next) ? next : branch[key] = newBranch();
    }
    const last = keys[keys.length - 1];
    if (last) branch[last] = value;
  }

  return Object.fromEntries(Object.entries(root).map(([name, value]) => [name, settle(value)]));
}

type Branch = { [key: string]: Branch | string };

/** Without a prototype, as the names come from outside. */
const newBranch = (): Branch => Object.create(null) as Branch;
const isBranch = (value: Branch | string | undefined): value is Branch => typeof value === 'object';

/** Turns branches whose keys count up from 0 into lists. */
function settle(value: Branch | string): FormValue {
  if (!isBranch(value)) return value;
  const entries = Object.entries(value);
  if (entries.every(([key], index) => key === String(index))) return entries.map(([, member]) => settle(member));

  return Object.fromEntries(entries.map(([key, member]) => [key, settle(member)]));
}

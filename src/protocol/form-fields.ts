/** A value that can be sent in a form: a text, or a list or object of such values. */
export type FormValue = string | FormValue[] | { [name: string]: FormValue };
export type FormRecord = Record<string, FormValue>;

/** A value that can be converted into that. `undefined` and `null` are left out. */
export type FormSource =
  string | number | boolean | null | undefined | readonly FormSource[] | { readonly [name: string]: FormSource };

/**
 * Converts parameters into form fields. A list or object becomes one field for each of its values, with names such as
 * `name[0][key]`. An empty list becomes the field `name[]`, as it would be lost otherwise.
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

/** Reverses `toFormFields`. */
export function fromFormFields(fields: Iterable<[string, string]>): FormRecord {
  const root = newBranch();
  for (const [field, value] of fields) {
    const keys = field
      .split(/\]\[|\[|\]$/)
      .filter((key, index, all) => index < all.length - 1 || key || all.length === 1);
    let branch = root;
    for (const key of keys.slice(0, -1)) {
      const next = branch[key];
      branch = isBranch(next) ? next : (branch[key] = newBranch());
    }
    const last = keys[keys.length - 1];
    if (last) branch[last] = value;
  }

  return Object.fromEntries(Object.entries(root).map(([name, value]) => [name, settle(value)]));
}

type Branch = { [key: string]: Branch | string };

/** An object without prototype, as names like "__proto__" can come from outside. */
const newBranch = (): Branch => Object.create(null) as Branch;
const isBranch = (value: Branch | string | undefined): value is Branch => typeof value === 'object';

/** Converts objects whose keys are 0, 1, 2 and so on into lists. */
function settle(value: Branch | string): FormValue {
  if (!isBranch(value)) return value;
  const entries = Object.entries(value);
  if (entries.every(([key], index) => key === String(index))) return entries.map(([, member]) => settle(member));

  return Object.fromEntries(entries.map(([key, member]) => [key, settle(member)]));
}

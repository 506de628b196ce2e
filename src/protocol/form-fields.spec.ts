/*
 * Checks that parameters become the expected form fields, and that reading these fields back
 * restores the same data, with numbers and booleans as text.
 */
import { expect, it } from 'vitest';
import { fromFormFields, toFormFields } from './form-fields';

it.each<[string, Parameters<typeof toFormFields>[0], string]>([
  ['values as text', { id: 5, on: true, name: 'a b&c=ü' }, 'id=5&on=true&name=a b&c=ü'],
  ['lists', { ids: [3, 4] }, 'ids[0]=3&ids[1]=4'],
  [
    'lists of records',
    {
      data: [
        { name: 'a', value: '' },
        { name: 'b', parts: ['x'] },
      ],
    },
    'data[0][name]=a&data[0][value]=&data[1][name]=b&data[1][parts][0]=x',
  ],
  ['records', { options: { userid: 7 } }, 'options[userid]=7'],
  ['an empty list', { ids: [] }, 'ids[]='],
  ['nothing', { a: undefined, b: null, c: '' }, 'c='],
])('carries %s', (_, params, fields) => {
  const form = toFormFields(params);
  // Iterating gives decoded names and values, so the expected text shows "&" and "ü" unescaped.
  expect([...form].map(([name, value]) => `${name}=${value}`).join('&')).toBe(fields);
  // Members that are `undefined` or `null` get no field, so they are dropped here too: `{ a:
  // undefined, b: null, c: '' }` becomes `{ c: '' }`.
  const asText = JSON.parse(
    JSON.stringify(params, (__, value: unknown) =>
      value === null ? undefined : typeof value === 'object' ? value : value === undefined ? undefined : String(value),
    ),
  ) as object;
  expect(fromFormFields(new URLSearchParams(form.toString()))).toEqual(asText);
});

it('takes no field for a member of all objects', () => {
  fromFormFields([
    ['__proto__[bad]', '1'],
    ['constructor[prototype][bad]', '1'],
    ['a[__proto__][bad]', '1'],
  ]);
  // With ordinary objects as branches, "__proto__[bad]" would write to `Object.prototype`, and
  // even this new object would inherit `bad`.
  expect({}).not.toHaveProperty('bad');
});

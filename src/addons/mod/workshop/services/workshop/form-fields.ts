import type { AddonModWorkshopDimension, AddonModWorkshopFormField } from '../../types';

type Entry = { number: number } & Record<string, unknown>;

/**
 * Sorts fields by the criteria that they belong to, which their names tell: "peercomment__idx_2" is that of the third
 * one, and "levelid__idx_2__idy_3" belongs to its fourth level. Other fields are left out.
 */
export function parseFields(fields: AddonModWorkshopFormField[]): AddonModWorkshopDimension[] {
  const dimensions: Entry[] = [];
  for (const { name, value } of fields) {
    const [property, , , first, , , second] = name.split('_');
    const index = parseInt(first, 10);
    const subIndex = parseInt(second, 10);
    if (isNaN(index)) continue;

    const dimension = entryAt(dimensions, index);
    const owner = isNaN(subIndex) ? dimension : entryAt((dimension['fields'] ??= []) as Entry[], subIndex);
    owner[property] = value;
  }
  return dimensions;
}

const entryAt = (list: Entry[], index: number): Entry => (list[index] ??= { number: index + 1 });

import type { AddonModDataSearchItem } from '../types';

/** As the site takes them: values are JSON texts, as those of entries are. The author's names go by their names in templates. */
export const writeSearchItems = (items: AddonModDataSearchItem[]): { name: string; value: string }[] =>
  items.map(({ name, value }) => ({ name, value: JSON.stringify(value) }));

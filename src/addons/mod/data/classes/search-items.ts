import type { AddonModDataSearchItem } from '../types';

/**
 * The search terms in the form that the site needs. All values are JSON, and the author's names have the same names as
 * in templates.
 */
export const writeSearchItems = (items: AddonModDataSearchItem[]): { name: string; value: string }[] =>
  items.map(({ name, value }) => ({ name, value: JSON.stringify(value) }));

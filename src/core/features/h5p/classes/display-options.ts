import type { CoreH5PDisplayOptions } from '../types';

/** Who decides about a display option. */
export enum CoreH5PDisplayOptionBehaviour {
  NEVER_SHOW = 0,
  CONTROLLED_BY_AUTHOR_DEFAULT_ON = 1,
  CONTROLLED_BY_AUTHOR_DEFAULT_OFF = 2,
  ALWAYS_SHOW = 3,
  CONTROLLED_BY_PERMISSIONS = 4,
}

/** Bits of what the author of a content has switched off. */
const HIDDEN: [bit: number, option: keyof CoreH5PDisplayOptions][] = [
  [1, 'frame'],
  [2, 'export'],
  [4, 'embed'],
  [8, 'copyright'],
  [16, 'icon'],
];

/** @param disabled A set bit hides. */
export function displayOptionsFromBits(disabled: number): CoreH5PDisplayOptions {
  return Object.fromEntries(HIDDEN.map(([bit, option]) => [option, !(disabled & bit)]));
}

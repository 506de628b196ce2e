import { basicsExamples } from './basics';
import type { GalleryExample } from './example';

/** The gallery's pages by name: `#basics` shows the first. */
export const GALLERY: Record<string, GalleryExample[]> = {
  basics: basicsExamples,
};

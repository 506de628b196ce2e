import type { Type } from '@angular/core';

/** An example in the gallery: a template as a site could send it, and the values for it. */
export interface GalleryExample {
  title: string;
  template: string;
  /** Class with the values and methods that the template uses. */
  context?: Type<object>;
}

import type { Type } from '@angular/core';

/** One thing to look at: a template as a site could send it, and the values that it shows. */
export interface GalleryExample {
  title: string;
  template: string;
  /** What the template reads and calls. */
  context?: Type<object>;
}

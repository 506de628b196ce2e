import type { Type } from '@angular/core';

/** What the scripts of site plugins can use of this feature. */
export const CORE_QUESTION_SERVICES: Type<unknown>[] = [];

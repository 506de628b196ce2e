import { SecurityContext } from '@angular/core';
import { DomSanitizer } from '@/core/singletons';

/**
 * Removes everything from a site's text that could run in the app. It is used for all texts of sites on which nobody is
 * logged in, as the address could be that of any server.
 */
export function cleanSiteText(html?: string): string {
  return DomSanitizer.sanitize(SecurityContext.HTML, html ?? '') ?? '';
}

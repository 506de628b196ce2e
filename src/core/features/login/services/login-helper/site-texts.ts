import { SecurityContext } from '@angular/core';
import { DomSanitizer } from '@/core/singletons';

/**
 * Takes from a site's text whatever could run in the app. For all texts of sites that nobody is logged in to: anybody can make the app
 * ask any server.
 */
export function cleanSiteText(html?: string): string {
  return DomSanitizer.sanitize(SecurityContext.HTML, html ?? '') ?? '';
}

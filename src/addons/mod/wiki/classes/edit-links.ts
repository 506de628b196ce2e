import { CoreSites } from '@/core/services/sites';
import { CorePath } from '@/core/singletons/path';

/** Makes the site's relative links to the form of a section complete, so that the app knows them. */
export function replaceEditLinks(content: string): string {
  const url = CorePath.concatenatePaths(CoreSites.getRequiredCurrentSite().getURL(), '/mod/wiki/edit.php');
  return content.trim().replace(/href="edit\.php/g, () => `href="${url}`);
}

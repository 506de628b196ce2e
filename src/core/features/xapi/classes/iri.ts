import { CoreSites } from '@/core/services/sites';
import { CorePath } from '@/core/singletons/path';

/** The addresses by which a site names what results are about. */
export class CoreXAPIIRI {
  static async generate(value: string | number, type = 'element', siteId?: string): Promise<string> {
    return CorePath.concatenatePaths((await CoreSites.getSite(siteId)).getURL(), `xapi/${type}/${value}`);
  }

  /** What is named. Addresses of other sites stay as they are. */
  static async extract(iri: string, type = 'element', siteId?: string): Promise<string> {
    return iri.replace(await CoreXAPIIRI.generate('', type, siteId), '');
  }
}

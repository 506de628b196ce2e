/*
 * Builds the description of a site's user as an xAPI agent, identified by the site's address and
 * the user's id.
 */
import type { CoreSite } from '@/core/classes/site/site';

export interface CoreXAPIAgentData {
  objectType: 'Agent';
  account: { homePage: string; name: string };
}

/** Who has done something. */
export class CoreXAPIAgent {
  private constructor(private readonly data: CoreXAPIAgentData) {}

  /** The user of the site. */
  static createFromSite(site: CoreSite): CoreXAPIAgent {
    // The id becomes text, so user 7 gets the name '7'.
    return new CoreXAPIAgent({
      objectType: 'Agent',
      account: { homePage: site.getURL(), name: String(site.getUserId()) },
    });
  }

  getData(): CoreXAPIAgentData {
    return this.data;
  }
}

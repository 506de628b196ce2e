import { onTestFinished } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFile } from '@/core/services/file';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';

export const COMPONENT = 'mod_test';

export interface PoolTest {
  demoSite: DemoSite;
  site: CoreSite;
  siteId: string;
  /** The events that were triggered, as "name of the file: what has happened", and the statuses of packages. */
  told: string[];
  /** Adds a file to the site. Answers its address. */
  addFile(name: string, content?: string): string;
  /** The names of the files that the site has sent, in order. */
  sent: string[];
}

/** Creates a site with files and a logged-in user. */
export async function usePool(): Promise<PoolTest> {
  const { demoSite, site } = await useLoggedInSite();
  const told: string[] = [];
  const sent: string[] = [];
  const observers = [
    CoreEvents.on(CoreEvents.COMPONENT_FILE_ACTION, ({ fileId, action, success }) => {
      told.push(`${fileId.replace(/_[\da-f]{32}$/, '')}: ${action}${success === false ? ' failed' : ''}`);
    }),
    CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ status }) => told.push(status)),
  ];
  onTestFinished(() => observers.forEach((observer) => observer.off()));

  const answer = demoSite.fetch.bind(demoSite);
  demoSite.fetch = (request) => {
    const name = /pluginfile\.php.*\/([^/?]+)/.exec(request.url)?.[1];
    if (name && request.method === 'GET') sent.push(name);
    return answer(request);
  };
  return {
    demoSite,
    site,
    siteId: site.getId(),
    told,
    sent,
    addFile(name, content = `content of ${name}`) {
      demoSite.files.add(`/9/mod_test/content/0/${name}`, content);
      return `${site.getURL()}/webservice/pluginfile.php/9/mod_test/content/0/${name}`;
    },
  };
}

/** The content of a file by its local address. */
export async function read(url: string): Promise<string> {
  return CoreFile.readFile(CoreFile.removeBasePath(url.replace(/#.*/, '')));
}

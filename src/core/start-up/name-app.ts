import { CoreConstants } from '@/core/constants';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CoreUtils } from '@/core/services/utils';

/** The built page and its manifest have the name that the app was built with. A school may give it another one. */
export function nameApp(): void {
  const { appname } = CoreConstants.CONFIG;
  if (document.title === appname) return;

  document.title = appname;
  document.head.append(Object.assign(document.createElement('meta'), { name: 'apple-mobile-web-app-title', content: appname }));
  void CoreUtils.ignoreErrors(nameManifest(appname)); // nobody installs the app without a line
}

async function nameManifest(name: string): Promise<void> {
  await afterFirstContent();
  const link = document.querySelector<HTMLLinkElement>('link[rel=manifest]')!;
  const manifest = await (await fetch(link.href)).text();
  const content = { ...JSON.parse(manifest.replaceAll('"/', `"${location.origin}/`)) as object, name };
  link.href = URL.createObjectURL(new Blob([JSON.stringify(content)], { type: 'application/manifest+json' }));
}

import { CoreConstants } from '@/core/constants';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CoreUtils } from '@/core/services/utils';

/** Shows the name from the settings of the school, which may differ from the one that the app was built with. */
export function nameApp(): void {
  const { appname } = CoreConstants.CONFIG;
  if (document.title === appname) return;

  document.title = appname;
  document.head.append(
    Object.assign(document.createElement('meta'), { name: 'apple-mobile-web-app-title', content: appname }),
  );
  // without a connection this fails, which does no harm: then nobody can install the app either
  void CoreUtils.ignoreErrors(nameManifest(appname));
}

async function nameManifest(name: string): Promise<void> {
  await afterFirstContent();
  const link = document.querySelector<HTMLLinkElement>('link[rel=manifest]')!;
  const manifest = await (await fetch(link.href)).text();
  const content = { ...(JSON.parse(manifest.replaceAll('"/', `"${location.origin}/`)) as object), name };
  link.href = URL.createObjectURL(new Blob([JSON.stringify(content)], { type: 'application/manifest+json' }));
}

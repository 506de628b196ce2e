import { CoreUrlUtils } from '@/core/services/url-utils';

/** What follows the endpoint in the URL of a site's file: context, component, file area and the path in it. */
export function pluginFileArgs(url: string): string[] | undefined {
  if (!CoreUrlUtils.isPluginFileUrl(url)) return undefined;
  const args = url.split('/pluginfile.php/')[1]?.split('/') ?? [];
  return args.length < 3 ? undefined : args;
}

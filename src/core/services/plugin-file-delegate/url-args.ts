import { CoreUrlUtils } from '@/core/services/url-utils';

/** The parts of a file's address after the script: context, component, file area, and the path in that area. */
export function pluginFileArgs(url: string): string[] | undefined {
  if (!CoreUrlUtils.isPluginFileUrl(url)) return undefined;
  const args = url.split('/pluginfile.php/')[1]?.split('/') ?? [];
  return args.length < 3 ? undefined : args;
}

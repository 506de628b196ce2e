import type { CoreH5PLibraryName } from '../types';

type Named = Pick<CoreH5PLibraryName, 'majorVersion' | 'minorVersion'> & ({ machineName: string } | { name: string });

const nameOf = (library: Named): string => ('machineName' in library ? library.machineName : library.name);

/** As contents name a library: "H5P.Name 1.0". */
export function libraryToString(library: Named): string {
  return `${nameOf(library)} ${library.majorVersion}.${library.minorVersion}`;
}

/** The folder in which the player looks for a library: "H5P.Name-1.0". */
export function libraryToFolderName(library: Named): string {
  return `${nameOf(library)}-${library.majorVersion}.${library.minorVersion}`;
}

/** The opposite of `libraryToString`. */
export function libraryFromString(text: unknown): CoreH5PLibraryName | undefined {
  const [, machineName, major, minor] = (typeof text === 'string' && /^([\w.-]+)[ -](\d+)\.(\d+)$/.exec(text)) || [];
  return machineName ? { machineName, majorVersion: Number(major), minorVersion: Number(minor) } : undefined;
}

/** Turns a title into something that can stand in an address. */
export function slugify(title: string): string {
  return title
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '');
}

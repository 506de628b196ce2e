import type { CoreFileDownloadProgress } from '@/core/services/file-helper';

/** Tells a library from all others. */
export interface CoreH5PLibraryName {
  machineName: string;
  majorVersion: number;
  minorVersion: number;
}

/** What a package says of one of its libraries, and what is learnt of it while it is stored. */
export interface CoreH5PLibraryData extends CoreH5PLibraryName {
  title: string;
  patchVersion: number;
  runnable?: number | boolean;
  fullscreen?: number | boolean;
  embedTypes?: string[];
  preloadedJs?: { path: string }[];
  preloadedCss?: { path: string }[];
  dropLibraryCss?: { machineName: string }[];
  preloadedDependencies?: CoreH5PLibraryName[];
  dynamicDependencies?: CoreH5PLibraryName[];
  editorDependencies?: CoreH5PLibraryName[];
  addTo?: CoreH5PAddTo;
  /** JSON text once it is stored. */
  metadataSettings?: Record<string, unknown> | string;
  semantics?: CoreH5PSemantics[];
  hasIcon?: boolean;
  /** Where the unpacked library is. */
  uploadDirectory?: string;
  libraryId?: number;
  /** Whether this package brings the library to the device. */
  saveDependencies?: boolean;
}

/** When an add-on joins a content: when one of its texts matches the expression. */
export interface CoreH5PAddTo {
  content?: { types?: { text?: { regex?: string } }[] };
}

/** Describes one parameter of a library. */
export interface CoreH5PSemantics {
  name: string;
  type: string;
  /** Members of a group. */
  fields?: CoreH5PSemantics[];
  /** What a list consists of. */
  field?: CoreH5PSemantics;
  isSubContent?: boolean;
  /** The values to choose from, or the libraries as "H5P.Name 1.0". */
  options?: (string | { value?: unknown; name?: string })[];
  multiple?: boolean;
  /** The elements that a text may have. */
  tags?: string[];
}

/** "h5p.json" of a package. */
export interface CoreH5PMainJSONData {
  title?: unknown;
  mainLibrary: string;
  preloadedDependencies?: CoreH5PLibraryName[];
}

export interface CoreH5PPackageData {
  /** By their names as texts. */
  librariesJsonData: Record<string, CoreH5PLibraryData>;
  mainJsonData: CoreH5PMainJSONData;
  contentJsonData: unknown;
}

/** A content that is being stored. */
export interface CoreH5PContentBeingSaved {
  id?: number;
  /** JSON text. */
  params: string;
  title?: string;
  library?: CoreH5PLibraryName & { libraryId?: number };
}

/** A stored content, with its main library. */
export interface CoreH5PContentData {
  id: number;
  params: string;
  embedType: string;
  disable: null;
  folderName: string;
  title: string;
  slug: string;
  filtered: string | null;
  metadata: Record<string, unknown>;
  library: {
    id: number;
    name: string;
    majorVersion: number;
    minorVersion: number;
    embedTypes: string;
    fullscreen: number;
  };
}

/** A library that a content needs. Its lists are the stored texts. */
export interface CoreH5PContentDependency extends CoreH5PLibraryName {
  libraryId: number;
  patchVersion: number;
  preloadedCss: string;
  preloadedJs: string;
  dropCss: number;
  dependencyType: string;
}

export interface CoreH5PLibraryUsage {
  library: CoreH5PLibraryName & { libraryId: number; dropLibraryCss?: string };
  type: string;
  weight: number;
}

export interface CoreH5PDisplayOptions {
  frame?: boolean;
  export?: boolean;
  embed?: boolean;
  copyright?: boolean;
  icon?: boolean;
}

export type CoreH5POnProgress = (event: CoreFileDownloadProgress) => void;

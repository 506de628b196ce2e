import { Injectable } from '@angular/core';
import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModFolderTreeNode } from '../types';

/** Sorts the files of an activity into its folders. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderHelperProvider {
  /** The folder as a tree. The site sends one long list, in which each file names its place. */
  formatContents(contents: CoreCourseModuleContentFile[]): AddonModFolderTreeNode {
    const root: AddonModFolderTreeNode = { folders: [], files: [] };
    const nodes = new Map([['/', root]]);
    for (const file of contents) {
      let node = root,
        path = '/';
      for (const filename of (file.filepath || '/').split('/').filter((part) => part)) {
        path += `${filename}/`;
        let child = nodes.get(path);
        if (!child) {
          node.folders.push(
            (child = { filename, filepath: path, folders: [], files: [] } as AddonModFolderTreeNode['folders'][number]),
          );
          nodes.set(path, child);
        }
        node = child;
      }
      node.files.push(file);
    }
    return root;
  }
}

export const AddonModFolderHelper = makeSingletonProxy(AddonModFolderHelperProvider);

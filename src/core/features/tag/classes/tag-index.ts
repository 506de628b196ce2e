import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreTag } from '../services/tag';
import type { CoreTagIndex } from '../types';

/** Which tag, and what that carries it. 0 stands for any. */
export interface CoreTagIndexParams {
  tagId: number;
  tagName: string;
  collectionId: number;
  areaId: number;
  fromContextId: number;
  contextId: number;
  recursive: boolean;
}

/** @param previous What holds when a parameter is missing. */
export function readTagIndexParams(params: CoreNavigationParams, previous?: CoreTagIndexParams): CoreTagIndexParams {
  const read = (name: 'areaId' | 'collectionId' | 'contextId' | 'fromContextId' | 'tagId'): number =>
    CoreNavigator.getRouteNumberParam(name, { params }) || previous?.[name] || 0;
  return {
    tagId: read('tagId'),
    tagName: CoreNavigator.getRouteParam<string>('tagName', { params }) || previous?.tagName || '',
    collectionId: read('collectionId'),
    areaId: read('areaId'),
    fromContextId: read('fromContextId'),
    contextId: read('contextId'),
    recursive: CoreNavigator.getRouteBooleanParam('recursive', { params }) ?? true,
  };
}

/** What carries the tag, kind by kind. */
export function readTagIndex(params: CoreTagIndexParams, page: number): Promise<CoreTagIndex[]> {
  return CoreTag.getTagIndexPerArea(...argumentsOf(params), page);
}

export function invalidateTagIndex(params: CoreTagIndexParams): Promise<void> {
  return CoreTag.invalidateTagIndexPerArea(...argumentsOf(params));
}

function argumentsOf(
  { tagId, tagName, collectionId, areaId, fromContextId, contextId, recursive }: CoreTagIndexParams,
): [number, string, number, number, number, number, boolean] {
  return [tagId, tagName, collectionId, areaId, fromContextId, contextId, recursive];
}

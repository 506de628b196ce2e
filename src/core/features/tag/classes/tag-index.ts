/*
 * Turns route parameters into one complete set of values and passes that set on to `CoreTag`.
 * Reading and invalidating build their arguments in the same way, so both address the same
 * request.
 */
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreTag } from '../services/tag';
import type { CoreTagIndex } from '../types';

/** Identifies a tag, and the kind of items to list. 0 matches everything. */
export interface CoreTagIndexParams {
  tagId: number;
  tagName: string;
  collectionId: number;
  areaId: number;
  fromContextId: number;
  contextId: number;
  recursive: boolean;
}

/** @param previous The values for missing parameters. */
export function readTagIndexParams(params: CoreNavigationParams, previous?: CoreTagIndexParams): CoreTagIndexParams {
  // An empty or zero value falls back too: with 0 in the route and 5 in `previous`, the result is
  // 5.
  const read = (name: 'areaId' | 'collectionId' | 'contextId' | 'fromContextId' | 'tagId'): number =>
    CoreNavigator.getRouteNumberParam(name, { params }) || previous?.[name] || 0;
  // Unlike the others, `recursive` ignores `previous` and is true when the route doesn't give it.
  return {
    tagId: read('tagId'),
    tagName: CoreNavigator.getRouteParam('tagName', { params }) || previous?.tagName || '',
    collectionId: read('collectionId'),
    areaId: read('areaId'),
    fromContextId: read('fromContextId'),
    contextId: read('contextId'),
    recursive: CoreNavigator.getRouteBooleanParam('recursive', { params }) ?? true,
  };
}

/** Reads the items that have a tag, by kind. */
export function readTagIndex(params: CoreTagIndexParams, page: number): Promise<CoreTagIndex[]> {
  return CoreTag.getTagIndexPerArea(...argumentsOf(params), page);
}

export function invalidateTagIndex(params: CoreTagIndexParams): Promise<void> {
  return CoreTag.invalidateTagIndexPerArea(...argumentsOf(params));
}

/**
 * The order must fit the positional parameters of both calls. Two swapped numbers would cause no
 * type error.
 */
function argumentsOf({
  tagId,
  tagName,
  collectionId,
  areaId,
  fromContextId,
  contextId,
  recursive,
}: CoreTagIndexParams): [number, string, number, number, number, number, boolean] {
  return [tagId, tagName, collectionId, areaId, fromContextId, contextId, recursive];
}

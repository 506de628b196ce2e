/*
 * Builds the sample groups of two courses, with fresh objects on each call.
 */
import { CLASS } from './users';

export interface SiteGroup {
  id: number;
  courseid: number;
  name: string;
  description: string;
  /** User names. */
  members: string[];
}

/**
 * The groups of course 90 take nine users of CLASS each without overlap: "Valleys", at index 1,
 * gets id 92 and positions 9 to 17.
 */
export function groups(): SiteGroup[] {
  return [
    { id: 5, courseid: 2, name: 'Stone', description: '', members: ['student', 'mei'] },
    { id: 7, courseid: 2, name: 'Steel', description: '', members: ['student', 'samuel'] },
    { id: 8, courseid: 2, name: 'Wood & rope', description: '', members: ['lena'] },
    ...['Rivers & lakes', 'Valleys', 'Harbours'].map((name, index) => ({
      id: 91 + index,
      courseid: 90,
      name,
      description: '',
      members: CLASS.slice(index * 9, index * 9 + 9),
    })),
  ];
}

/** What a site lists as disabled when it wants no blocks in the app. */
export const BLOCKS_FEATURE = 'NoDelegate_CoreBlocks';
/** The same for courses only. */
export const COURSE_BLOCKS_FEATURE = 'NoDelegate_CoreCourseBlocks';

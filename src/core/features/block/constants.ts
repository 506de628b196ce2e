/** Name by which a site switches off all blocks in the app. */
export const BLOCKS_FEATURE = 'NoDelegate_CoreBlocks';
/** Name by which a site only switches off the blocks of courses. */
export const COURSE_BLOCKS_FEATURE = 'NoDelegate_CoreCourseBlocks';

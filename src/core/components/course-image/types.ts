/** What an image needs to know of its course. */
export interface CoreCourseImageData {
  id: number;
  courseimage?: string | null;
  overviewfiles?: { fileurl?: string }[];
  color?: string | null;
  colorNumber?: number;
}

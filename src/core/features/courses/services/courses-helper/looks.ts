import { Injectable } from '@angular/core';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import type { CoreCoursesCourseToShow } from '../../types';

const COLOURS = 10;

/** Finds the images and colours of courses. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesLooks {
  private readonly siteColours = new Map<string, (string | undefined)[]>();

  /** Sets the image of a course. If it has none, sets its colour. */
  async loadCourseColorAndImage(course: CoreCoursesCourseToShow): Promise<void> {
    // this is a pattern that the site creates for courses without an image
    if (course.courseimage?.startsWith('data')) delete course.courseimage;
    if (course.courseimage) return;

    const [file] = course.overviewfiles ?? [];
    if (file) {
      course.courseimage = CoreFileHelper.getFileUrl(file);
      return;
    }
    course.colorNumber = course.id % COLOURS;
    course.color = (await this.loadCourseSiteColors())[course.colorNumber];
  }

  async loadCoursesColorAndImage(courses: CoreCoursesCourseToShow[]): Promise<void> {
    await Promise.all(courses.map((course) => this.loadCourseColorAndImage(course)));
  }

  /** The colours that the site has set for courses. An empty list if it has none. */
  async loadCourseSiteColors(): Promise<(string | undefined)[]> {
    const site = CoreSites.getRequiredCurrentSite();
    const siteId = site.getId();
    const known = this.siteColours.get(siteId);
    if (known) return known;

    let colours: (string | undefined)[] = [];
    if (site.isVersionGreaterEqualThan('3.8')) {
      try {
        const config = await site.getConfig();
        colours = Array.from(
          { length: COLOURS },
          (_, index) => config[`core_admin_coursecolor${index + 1}`] || undefined,
        );
      } catch {
        // the next call tries again
        return [];
      }
    }
    this.siteColours.set(siteId, colours);
    return colours;
  }
}

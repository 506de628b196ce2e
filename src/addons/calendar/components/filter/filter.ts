/*
 * Edits the page's filter object directly and announces each change with an app event that carries
 * the same object. The selected course is kept apart in `courseId`, because the filter has no
 * course when all are chosen; `ngOnInit` translates one way and `onChange` the other.
 */
import { Component, inject, Input, type OnInit } from '@angular/core';
import { ModalController } from '@/core/ionic';
import { CoreEvents } from '@/core/singletons/events';
import { CALENDAR_EVENT_TYPES, newCalendarFilter } from '../../classes/filter';
import {
  ADDON_CALENDAR_ALL_COURSES,
  AddonCalendarEventIcons,
  ADDON_CALENDAR_FILTER_CHANGED_EVENT,
} from '../../constants';
import type { AddonCalendarFilter } from '../../types';

interface Course {
  id: number;
  shortname?: string;
  categoryid?: number;
}

/** Lets the user choose which events to see. */
@Component({ selector: 'addon-calendar-filter', templateUrl: './filter.html', standalone: false })
export class AddonCalendarFilterComponent implements OnInit {
  @Input() courses: Course[] = [];
  /** The filter of the page. The user's choices change it in place. */
  @Input() filter: AddonCalendarFilter = newCalendarFilter();

  courseId = ADDON_CALENDAR_ALL_COURSES;
  sortedCourses: Course[] = [];
  readonly types = CALENDAR_EVENT_TYPES.map((type) => ({
    type,
    icon: AddonCalendarEventIcons[type],
    label: `addon.calendar.${type}events`,
  }));

  private readonly modalController = inject(ModalController);

  ngOnInit(): void {
    this.courseId = this.filter.courseId ?? ADDON_CALENDAR_ALL_COURSES;
    const nameOf = ({ shortname }: Course): string => (shortname ?? '').toLowerCase();
    const isAll = ({ id }: Course): number => Number(id === ADDON_CALENDAR_ALL_COURSES);
    // Sorts a copy, so the input keeps its order. The entry for all courses comes first, since a
    // difference of 1 or -1 decides before the names do; for two ordinary courses it is 0 and the
    // names are compared.
    this.sortedCourses = [...this.courses].sort((a, b) => isAll(b) - isAll(a) || nameOf(a).localeCompare(nameOf(b)));
  }

  onChange(): void {
    const { filter } = this;
    // The entry for all courses has the id -1, so it yields no course, and the two ids below are
    // cleared.
    const course = this.courseId > 0 ? this.courses.find(({ id }) => id === this.courseId) : undefined;
    filter.courseId = course?.id;
    filter.categoryId = course?.categoryid;
    // True as soon as one course is chosen or at least one event type is switched off.
    filter.filtered = !!course || CALENDAR_EVENT_TYPES.some((type) => !filter[type]);
    CoreEvents.trigger(ADDON_CALENDAR_FILTER_CHANGED_EVENT, filter);
  }

  closeModal(): void {
    void this.modalController.dismiss();
  }
}

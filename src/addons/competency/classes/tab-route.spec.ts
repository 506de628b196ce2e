/*
 * Navigates through a small route table to see when isCourseTab lets the route of the tab match.
 * Both routes have the same path, so a flag in the data of the first tells which one was taken.
 */
import { Component } from '@angular/core';
import { expect, test } from 'vitest';
import { CoreNavigator } from '@/core/services/navigator';
import { usePages } from '@/testing/pages';
import { isCourseTab } from './tab-route';

@Component({ template: '' })
class PageComponent {}

test('the competencies of a course are its tab only while the course is open, and for the user alone', async () => {
  usePages([
    {
      path: 'main/home/course',
      children: ['', 'deep/'].map((copy) => ({
        path: `${copy}2`,
        children: [
          { path: 'competencies', canMatch: [isCourseTab], component: PageComponent, data: { isTab: true } },
          { path: 'competencies', component: PageComponent },
        ],
      })),
    },
  ]);
  const open = async (path: string, params = {}): Promise<boolean> => {
    await CoreNavigator.navigate(`/main/home/course/${path}`, { params });
    return !!CoreNavigator.getCurrentRoute().snapshot.data['isTab'];
  };
  expect(await open('2/competencies')).toBe(false);
  // From here the course counts as open, also below "deep/"; a user id must still keep the tab
  // away.
  CoreNavigator.increaseRouteDepth('/main/home/course/2');
  expect([await open('deep/2/competencies'), await open('2/competencies', { userId: 5 })]).toEqual([true, false]);
});

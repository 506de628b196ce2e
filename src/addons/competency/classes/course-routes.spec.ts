/*
 * Checks the two guards for the competencies of a course by navigating through small route tables.
 * The first test tells two routes of the same path apart by a flag in their data, the second
 * compares the paths that are reached after redirects.
 */
import { Component } from '@angular/core';
import { expect, test } from 'vitest';
import { CoreNavigator } from '@/core/services/navigator';
import { usePages } from '@/testing/pages';
import { isCourseTab, toParticipant } from './course-routes';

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
  // The route without the tab has no such flag, which counts as false.
  const open = async (path: string, params = {}): Promise<boolean> => {
    await CoreNavigator.navigate(`/main/home/course/${path}`, { params });
    return !!CoreNavigator.getCurrentRoute().snapshot.data['isTab'];
  };
  expect(await open('2/competencies')).toBe(false);
  // From here the course counts as open, and its copy below "deep/" with it. The user id in the
  // next step must still keep the tab away.
  CoreNavigator.increaseRouteDepth('/main/home/course/2');
  expect([await open('deep/2/competencies'), await open('2/competencies', { userId: 5 })]).toEqual([true, false]);
});

test('the competencies of each user in a course have a page of their own', async () => {
  const competencies = [
    { path: '', pathMatch: 'full' as const, component: PageComponent },
    { path: ':competencyId', component: PageComponent },
  ];
  // The guard has to run again when only the query changes, as between the first two steps below.
  // By default the router ignores such a change and would stay on the user's own page.
  usePages([
    {
      path: 'main/home/course/:courseId',
      children: [
        {
          path: 'competencies',
          canActivate: [toParticipant],
          runGuardsAndResolvers: 'paramsOrQueryParamsChange',
          children: competencies,
        },
        { path: 'participants/:userId/competencies', children: competencies },
      ],
    },
  ]);
  const open = async (path: string, params = {}): Promise<string> => {
    expect(await CoreNavigator.navigate(`/main/home/course/${path}`, { params })).toBe(true);
    return CoreNavigator.getCurrentPath();
  };
  // The steps run one after another, each starting from the page before. The last one goes from
  // user 5 to user 6 with the same competency, so only the user in the path tells the pages apart.
  expect([
    await open('2/competencies'),
    await open('2/competencies', { userId: 5 }),
    await open('2/competencies'),
    await open('2/competencies/9', { userId: 5 }),
    await open('2/competencies/9', { userId: 6 }),
  ]).toEqual([
    '/main/home/course/2/competencies',
    '/main/home/course/2/participants/5/competencies',
    '/main/home/course/2/competencies',
    '/main/home/course/2/participants/5/competencies/9',
    '/main/home/course/2/participants/6/competencies/9',
  ]);
});

/*
 * Builds the resource functions from two shared helpers and gives each resource the same fixed
 * display settings.
 */
import { byCourses, view } from '../activities';
import type { SiteFunctions } from '../function';

export const resource: SiteFunctions = {
  mod_resource_get_resources_by_courses: byCourses('resource', 'resources', () => ({
    display: 0,
    displayoptions: 'a:1:{s:10:"printintro";i:1;}',
  })),
  mod_resource_view_resource: view('resource', 'resourceid'),
};

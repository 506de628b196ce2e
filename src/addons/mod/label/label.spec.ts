/*
 * Checks against the demo site that a label's text moves into its course row and that the files in
 * the text are found for download.
 */
import { expect, it } from 'vitest';
import { modulesOf, useCourses } from '@/core/features/course/testing';
import { AddonModLabelModuleHandler } from './services/handlers/module';
import { AddonModLabelPrefetchHandler } from './services/handlers/prefetch';

const PRACTICE = 90;

it('shows its text once, and downloads what the text shows', async () => {
  await useCourses('aino');
  const [label] = await modulesOf(PRACTICE, 'label');
  // Kept beforehand, because getData empties the description.
  const text = label.description;
  const data = await AddonModLabelModuleHandler.getData(label);
  expect([data, label.description]).toEqual([
    { icon: '', title: text, a11yTitle: '', class: 'addon-mod-label-handler', hasCustomCmListItem: true },
    '',
  ]);
  expect(
    (await AddonModLabelPrefetchHandler.getFiles(label, PRACTICE)).map(
      ({ filename, fileurl }) => filename ?? fileurl?.replace(/.*\//, ''),
    ),
  ).toEqual(['cables.svg']);
});

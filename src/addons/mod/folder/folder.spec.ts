/*
 * Checks the folder component and the module handler against a demo site: the order of rows and
 * where they lead, recovery after a failed read, and the cleaning of descriptions. Each test
 * starts with its own call of useCourses().
 */
import { TestBed } from '@angular/core/testing';
import { Md5 } from 'ts-md5';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { modulesOf, useCourses } from '@/core/features/course/testing';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { AddonModFolderComponentsModule, AddonModFolderIndexComponent } from './components/components.module';
import { AddonModFolderModuleHandler } from './services/handlers/module';

/**
 * Ids of a course and of a folder activity in the demo data. The names and paths expected below
 * depend on what that folder holds.
 */
const PRACTICE = 90;
const FOLDER = 9368;
let demoSite: DemoSite;
beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [AddonModFolderComponentsModule] });
  ({ demoSite } = await useCourses('aino'));
});

/**
 * Mounts the component with its inputs assigned before the first change detection, so that its
 * initialisation finds them, and resolves once loading has ended.
 */
async function show(inputs: Partial<AddonModFolderIndexComponent> = {}): Promise<AddonModFolderIndexComponent> {
  const fixture = TestBed.createComponent(AddonModFolderIndexComponent);
  const component = fixture.componentInstance;
  const module = (await modulesOf(PRACTICE, 'folder')).find(({ id }) => id === FOLDER)!;
  Object.assign(component, { module, courseId: PRACTICE, ...inputs });
  // Cleared after the module was looked up, so that requests made for the lookup don't count as
  // the component's own.
  demoSite.received.length = 0;
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(component.showLoading).toBe(false));
  return component;
}

it('lists folders before files, and opens each on a page of its own', async () => {
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const folder = await show();
  expect(folder.rows.map(({ filename }) => filename)).toEqual(['Drawings', 'Old', 'Arch #3 & café, 100%.txt', 'b.pdf']);

  const [drawings] = folder.contents!.folders;
  const inside = await show({ subfolder: drawings, folderInstance: folder.folderInstance });
  // A subfolder arrives with its contents, so the empty list of requests shows that nothing is
  // asked of the site again.
  expect([inside.rows.map(({ filename }) => filename), demoSite.received]).toEqual([['Old', 'arch.svg'], []]);

  inside.openFolder(inside.contents!.folders[0]);
  folder.openFolder(folder.contents!.folders[1]);
  // The last part of the path is the MD5 of the folder's whole place. Two folders are named "Old"
  // here, and "/Drawings/Old/" and "/Old/" still get different pages.
  expect(navigate.mock.calls.map(([path]) => path)).toEqual(
    ['/Drawings/Old/', '/Old/'].map((path) => `mod_folder/${PRACTICE}/${FOLDER}/${Md5.hashStr(path)}`),
  );
});

it('does not pass for empty when it cannot be read, and can be tried again', async () => {
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  const module = (await modulesOf(PRACTICE, 'folder')).find(({ id }) => id === FOLDER)!;
  // Goes offline after the module was found, so that the reading that fails is the component's.
  demoSite.offline = true;
  const fixture = TestBed.createComponent(AddonModFolderIndexComponent);
  const element = fixture.nativeElement as HTMLElement;
  Object.assign(fixture.componentInstance, { module, courseId: PRACTICE });
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(element.querySelector('core-empty-box')?.textContent).toContain('could not be loaded'));

  demoSite.offline = false;
  // The retry happens in the same component, without mounting it again.
  element.querySelector<HTMLElement>('core-empty-box ion-button')!.click();
  await vi.waitFor(() => expect(element.textContent).toContain('Drawings'));
});

it('leaves out of its description what the site lists there', async () => {
  const [module] = await modulesOf(PRACTICE, 'folder');
  module.description = '<p>Maps</p><div class="foldertree">a.txt</div><div class="folderbuttons">Download</div>';
  // The handler changes the module it is given, so the result is read from there and not from the
  // answer.
  await AddonModFolderModuleHandler.getData(module, PRACTICE);
  expect(module.description).toBe('<p>Maps</p>');
});

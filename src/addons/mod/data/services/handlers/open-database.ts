import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { ADDON_MOD_DATA_PAGE_NAME } from '../../constants';

/** Opens a page of a database. Links only contain its instance id, so the course module has to be found first. */
export async function openDatabase(
  dataId: string | undefined,
  page: string,
  params: object,
  siteId: string,
): Promise<void> {
  const modal = await CoreDomUtils.showModalLoading();
  try {
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
    const { id, course, name } = await CoreCourse.getModuleBasicInfoByInstance(
      parseInt(dataId ?? '', 10),
      'data',
      options,
    );
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_DATA_PAGE_NAME}/${course}/${id}/${page}`, {
      siteId,
      params: { title: name, ...params },
    });
  } finally {
    void modal.dismiss();
  }
}

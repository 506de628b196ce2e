import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreSites } from '@/core/services/sites';

/**
 * Who somebody is; nothing when nobody can tell, so that only the name is missing. What the site has answered is kept
 * and comes first: what the device remembers of people beside that is not enough for their initials.
 */
export async function getProfile(userId: number, courseId: number): Promise<CoreUserProfile | undefined> {
  try {
    return await CoreUser.getProfile(userId, courseId);
  } catch {
    const own = CoreSites.getCurrentSite()?.getInfo();
    return own?.userid === userId ? { ...own, id: userId, profileimageurl: own.userpictureurl } : undefined;
  }
}

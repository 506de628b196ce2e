/*
 * Turns the forum posts of the given courses into entries for the site's search. It goes from
 * course to section to module, keeps the forums that pass the filter, and joins each of them to
 * its discussions and then to their posts. The list is built anew on each call, from the state
 * that forumsOf returns.
 */
import type { SiteCourse } from '../data/courses';
import { fullName } from '../data/users';
import { toHtml } from '../escape';
import type { CallContext } from '../function';
import type { Entry } from '../functions/search';
import { forumsOf } from './discussions';

/** The posts that the site's search can find. Forums with restrictions are left out. */
export function findablePosts(courses: SiteCourse[], { site }: CallContext): Entry[] {
  const { discussions, posts } = forumsOf(site);
  return courses.flatMap((course) =>
    course.sections
      .flatMap(({ modules }) => modules)
      .filter(
        ({ modname, groupmode, record }) => modname === 'forum' && groupmode !== 1 && record?.['type'] !== 'qanda',
      )
      .flatMap((module) => {
        // A discussion points to the instance of a module, not to the module's id. For instance
        // 1201, the set holds the ids of the discussions whose forum is 1201.
        const ids = new Set(discussions.filter(({ forum }) => forum === module.instance).map(({ id }) => id));
        return posts
          .filter(({ discussion, isPrivate }) => !isPrivate && ids.has(discussion))
          .map(({ id, discussion, userid, subject, message }): Entry => ({
            area: 'mod_forum-post',
            words: `${subject} ${message}`,
            courseId: course.id,
            contextId: module.id + 10_000,
            result: {
              itemid: id,
              title: toHtml(subject),
              content: message,
              docurl: `${site.url}/mod/forum/discuss.php?d=${discussion}#p${id}`,
              coursefullname: toHtml(course.fullname),
              userfullname: fullName(site.user(userid)),
              iconurl: `${site.url}/theme/image.php/boost/forum/1/monologo?filtericon=1`,
            },
          }));
      }),
  );
}

import type { SiteModule } from '../data/courses';
import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';
import { PACKAGES, QUIZ_PACKAGE, type ScormItem, type ScormPackage } from './packages';

/** Values by the id of the part of the package, and then by the name of the element. */
type Attempt = Map<number, Map<string, string>>;

/** Attempts by "user id:activity id", the first one first. */
const attempts = (): Map<string, Attempt[]> => new Map();

export function attemptsOf(site: DemoSite, { id: userId }: Pick<SiteUser, 'id'>, { id }: SiteModule): Attempt[] {
  const key = `${userId}:${id}`;
  const all = site.state(attempts);
  if (!all.has(key)) all.set(key, []);
  return all.get(key)!;
}

/** The file name of a package. */
export const packageName = ({ files = {} }: SiteModule): string =>
  Object.keys(files).find((name) => name.endsWith('.zip')) ?? 'truss.zip';
export const packageOf = (module: SiteModule): ScormPackage => PACKAGES[packageName(module)] ?? QUIZ_PACKAGE;

export interface SitePart {
  id: number;
  item?: ScormItem;
  organization: string;
  parent: string;
  identifier: string;
  title: string;
}

/** All items of a package. Each organization comes before its items. */
export function partsOf(module: SiteModule): SitePart[] {
  return packageOf(module)
    .organizations.flatMap(({ identifier, title, items }) => [
      { organization: '', parent: '/', identifier, title },
      ...items.map((item) => ({
        item,
        organization: identifier,
        parent: item.parent ?? identifier,
        identifier: item.identifier,
        title: item.title,
      })),
    ])
    .map((part, index) => ({ id: module.instance * 100 + index, ...part }));
}

/** Whether all parts that can be launched are completed. */
export function isComplete(module: SiteModule, attempt: Attempt): boolean {
  return partsOf(module)
    .filter(({ item }) => item?.launch)
    .every(({ id }) => ['completed', 'passed'].includes(attempt.get(id)?.get('cmi.core.lesson_status') ?? ''));
}

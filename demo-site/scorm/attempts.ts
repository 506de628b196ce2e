import type { SiteModule } from '../data/courses';
import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';
import { PACKAGES, QUIZ_PACKAGE, type ScormItem, type ScormPackage } from './packages';

/** Values by the id of the part and the name of the element. */
type Attempt = Map<number, Map<string, string>>;

/** What users have done, by user and activity; the first attempt first. */
const attempts = (): Map<string, Attempt[]> => new Map();

export function attemptsOf(site: DemoSite, { id: userId }: Pick<SiteUser, 'id'>, { id }: SiteModule): Attempt[] {
  const key = `${userId}:${id}`;
  const all = site.state(attempts);
  if (!all.has(key)) all.set(key, []);
  return all.get(key)!;
}

/** The name of the package's file. */
export const packageName = ({ files = {} }: SiteModule): string => Object.keys(files).find((name) => name.endsWith('.zip')) ?? 'truss.zip';
export const packageOf = (module: SiteModule): ScormPackage => PACKAGES[packageName(module)] ?? QUIZ_PACKAGE;

export interface SitePart {
  id: number;
  item?: ScormItem;
  organization: string;
  parent: string;
  identifier: string;
  title: string;
}

/** All items of a package, each organization before what it holds. */
export function partsOf(module: SiteModule): SitePart[] {
  return packageOf(module).organizations.flatMap(({ identifier, title, items }) => [
    { organization: '', parent: '/', identifier, title },
    ...items.map((item) => ({ item, organization: identifier, parent: item.parent ?? identifier, identifier: item.identifier, title: item.title })),
  ]).map((part, index) => ({ id: module.instance * 100 + index, ...part }));
}

/** Whether everything that can be launched was completed. */
export function isComplete(module: SiteModule, attempt: Attempt): boolean {
  return partsOf(module).filter(({ item }) => item?.launch)
    .every(({ id }) => ['completed', 'passed'].includes(attempt.get(id)?.get('cmi.core.lesson_status') ?? ''));
}

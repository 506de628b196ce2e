import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreH5PLibraryName, CoreH5PLibraryUsage, CoreH5PSemantics } from '../types';
import type { CoreH5PFramework } from './framework';
import type { CoreH5PLibraryAddon, CoreH5PLoadedLibrary } from './library-records';
import { libraryFromString, libraryToString } from './names';

type Values = Record<string, unknown>;

/** Elements that each formatted text may have. */
const COMMON_TAGS = ['div', 'span', 'p', 'br'];
/** What comes with an element that the semantics name. */
const MORE_TAGS: Record<string, string[]> = {
  table: ['tr', 'td', 'th', 'colgroup', 'col', 'thead', 'tbody', 'tfoot', 'caption', 'figure', 'figcaption'],
  strong: ['b'],
  b: ['strong'],
  em: ['i'],
  i: ['em'],
  ul: ['li'],
  ol: ['li'],
  del: ['s', 'strike'],
  strike: ['s', 'del'],
  s: ['del', 'strike'],
};

/**
 * Goes through the parameters of a content as its libraries describe them: leaves out what they don't know, makes texts
 * harmless, and finds all libraries that are needed. Sizes and patterns were checked by the site when the content was
 * made.
 */
export class CoreH5PParameters {
  /** What was found, in the order in which it has to be loaded. */
  readonly usages: Record<string, CoreH5PLibraryUsage> = {};
  private weight = 0;
  private readonly loaded = new Map<string, Promise<CoreH5PLoadedLibrary | undefined>>();

  constructor(
    private readonly h5pFramework: CoreH5PFramework,
    private readonly siteId?: string,
  ) {}

  /** Parameters for a library. Without a description of them, they stay as they are. */
  async cleanLibraryParams(name: CoreH5PLibraryName, params: unknown): Promise<unknown> {
    const library = await this.load(name);
    if (!library) return params;
    const { semantics } = library;
    const cleaned = semantics?.length
      ? await this.cleanGroup(params, { name: '', type: 'group', fields: semantics }, false)
      : await this.cleanUnknown(params);
    await this.use(library, 'preloaded');
    return cleaned;
  }

  /** Add-ons join a content when one of its texts is for them. */
  async useAddons(addons: CoreH5PLibraryAddon[], params: unknown): Promise<void> {
    for (const addon of addons) {
      const expressions = addon.addTo?.content?.types?.flatMap(({ text }) => toRegExp(text?.regex) ?? []) ?? [];
      const library = expressions.some((expression) => hasText(params, expression)) && (await this.load(addon));
      if (library) await this.use(library, 'preloaded');
    }
  }

  private load(name: CoreH5PLibraryName): Promise<CoreH5PLoadedLibrary | undefined> {
    const { machineName, majorVersion, minorVersion } = name;
    const key = libraryToString(name);
    const known =
      this.loaded.get(key) ??
      this.h5pFramework.loadLibrary(machineName, majorVersion, minorVersion, this.siteId).catch(() => undefined);
    this.loaded.set(key, known);
    return known;
  }

  /** Takes note of a library, after all that it needs. */
  private async use(library: CoreH5PLoadedLibrary, type: 'preloaded' | 'dynamic'): Promise<void> {
    const key = `${type}-${library.machineName}`;
    if (key in this.usages) return;
    const usage = (this.usages[key] = { library, type, weight: 0 });
    for (const [needed, neededType] of [
      ...library.dynamicDependencies.map((name) => [name, 'dynamic'] as const),
      ...library.preloadedDependencies.map((name) => [name, 'preloaded'] as const),
    ]) {
      const dependency = await this.load(needed);
      if (dependency) await this.use(dependency, neededType);
    }
    usage.weight = ++this.weight;
  }

  /** Answers nothing for values that can't be used. */
  private async clean(value: unknown, semantics: CoreH5PSemantics): Promise<unknown> {
    switch (semantics.type) {
      case 'text':
        return cleanText(value, semantics.tags);
      case 'number':
        return value === '' || value === null || isNaN(Number(value)) ? undefined : Number(value);
      case 'boolean':
        return value === true;
      case 'select':
        return cleanSelection(value, semantics);
      case 'list':
        return this.cleanList(value, semantics);
      case 'group':
        return this.cleanGroup(value, semantics);
      case 'library':
        return this.cleanLibrary(value, semantics);
      // files, which also contain texts about their authors
      default:
        return escapeAll(value);
    }
  }

  private async cleanList(value: unknown, { field }: CoreH5PSemantics): Promise<unknown> {
    if (!value || typeof value !== 'object' || !field) return undefined;
    const items: unknown[] = [];
    // one after the other, as the order decides in which order the libraries are loaded
    for (const item of Object.values(value)) items.push(await this.clean(item, field));
    return items.filter((item) => item !== undefined);
  }

  /** Of a group with one member, only that member is stored. */
  private async cleanGroup(
    value: unknown,
    { fields = [], isSubContent }: CoreH5PSemantics,
    mayBeFlat = true,
  ): Promise<unknown> {
    if (mayBeFlat && fields.length === 1 && !isSubContent) return this.clean(value, fields[0]);
    if (!isRecord(value)) return undefined;
    const cleaned: Values =
      isSubContent && 'subContentId' in value ? { subContentId: escapeAll(value['subContentId']) } : {};
    for (const field of fields) {
      if (!Object.hasOwn(value, field.name)) continue;
      const member = await this.clean(value[field.name], field);
      if (member !== undefined) cleaned[field.name] = member;
    }
    return cleaned;
  }

  /** A content within the content. */
  private async cleanLibrary(value: unknown, { options }: Pick<CoreH5PSemantics, 'options'>): Promise<unknown> {
    const name = isRecord(value) ? libraryFromString(value['library']) : undefined;
    if (!name || !isRecord(value)) return undefined;
    const allowed = options?.map((option) => (typeof option === 'string' ? option : option.name));
    if (allowed && !allowed.includes(String(value['library']))) return undefined;
    if (!(await this.load(name))) return undefined;

    const { library, params, subContentId, metadata } = value;
    return {
      library,
      params: await this.cleanLibraryParams(name, params ?? {}),
      ...(subContentId !== undefined && { subContentId: escapeAll(subContentId) }),
      ...(metadata !== undefined && { metadata: escapeAll(metadata) }),
    };
  }

  /** Finds contents in values that nothing is known of. */
  private async cleanUnknown(value: unknown): Promise<unknown> {
    if (!value || typeof value !== 'object') return value;
    if (isRecord(value) && libraryFromString(value['library']) && 'params' in value)
      return (await this.cleanLibrary(value, {})) ?? value;
    const entries: [string, unknown][] = [];
    for (const [name, member] of Object.entries(value)) entries.push([name, await this.cleanUnknown(member)]);
    return Array.isArray(value) ? entries.map(([, member]) => member) : Object.fromEntries(entries);
  }
}

const isRecord = (value: unknown): value is Values =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Libraries put plain texts into the page as they are. What is escaped already stays. */
const escapeText = (text: string): string =>
  text
    .replace(/&(?!(?:[a-z\d]+|#\d+|#x[\da-f]+);)/gi, '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&#039;');

function escapeAll(value: unknown): unknown {
  if (typeof value === 'string') return escapeText(value);
  if (Array.isArray(value)) return value.map(escapeAll);
  return isRecord(value)
    ? Object.fromEntries(Object.entries(value).map(([name, member]) => [name, escapeAll(member)]))
    : value;
}

/** @param tags Without them, it is a plain text. */
function cleanText(value: unknown, tags?: string[]): string {
  const text = typeof value === 'string' || typeof value === 'number' ? String(value) : '';
  if (!tags) return escapeText(text);
  if (!text.includes('<')) return text;

  const allowed = new Set([...COMMON_TAGS, ...tags, ...tags.flatMap((tag) => MORE_TAGS[tag] ?? [])]);
  const element = CoreDomUtils.toSafeElement(text);
  for (const child of element.querySelectorAll('*'))
    if (!allowed.has(child.localName)) child.replaceWith(...child.childNodes);
  return element.innerHTML;
}

function cleanSelection(value: unknown, { options = [], multiple }: CoreH5PSemantics): unknown {
  // the library names no options: the editor has offered parts of the content itself, such as its drop zones
  if (!options.length) return escapeAll(value);
  const values = options.map((option) => String(typeof option === 'string' ? option : option.value));
  const isOption = (candidate: unknown): boolean => values.includes(String(candidate));
  if (multiple) return (Array.isArray(value) ? value : [value]).filter(isOption).map(escapeAll);
  return isOption(value) ? escapeAll(value) : undefined;
}

/** @param text As "/pattern/flags". */
function toRegExp(text?: string): RegExp | undefined {
  const [, pattern = text, flags = ''] = /^\/(.*)\/([a-z]*)$/s.exec(text ?? '') ?? [];
  try {
    return pattern ? new RegExp(pattern, flags.replace(/[^imsu]/g, '')) : undefined;
  } catch {
    // the expression is not valid in JavaScript
    return undefined;
  }
}

function hasText(value: unknown, expression: RegExp): boolean {
  if (typeof value === 'string') return expression.test(value);
  return !!value && typeof value === 'object' && Object.values(value).some((member) => hasText(member, expression));
}

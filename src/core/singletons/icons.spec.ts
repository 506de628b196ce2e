/*
 * Checks how CSS classes lead to the path of an icon's file, how the element is replaced, and what
 * is logged for old names and missing files.
 */
import { expect, it, vi } from 'vitest';
import { CoreIcons } from './icons';

// A first word such as "rotate" rules a class out, while "border" does so only as the whole class,
// so "fa-border-all" still names an icon. The last row has modifiers only, hence no icon.
it.each([
  ['fa fa-star-o', 'regular/star'],
  ['fa fa-times', 'solid/xmark'],
  ['fa fa-edit', 'solid/pen'],
  ['far fa-user', 'regular/user'],
  ['fa-brands fa-github', 'brands/github'],
  ['fa fa-star fa-2x', 'solid/star'],
  ['fa fa-spinner fa-spin', 'solid/spinner'],
  ['fa fa-arrow-rotate-left fa-rotate-90', 'solid/arrow-rotate-left'],
  ['fa fa-border-all fa-border', 'solid/border-all'],
  ['fa fa-lg fa-fw', null],
])('draws "%s" as %s', async (classes, file) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const parent = document.createElement('p');
  const element = document.createElement('i');
  element.className = classes;
  parent.append(element);

  const icon = await CoreIcons.replaceCSSIcon(element);
  // For the row without an icon, `file &&` keeps null, so null is compared with null.
  expect(icon?.getAttribute('src') ?? null).toBe(file && `assets/fonts/font-awesome/${file}.svg`);
  expect(parent.firstChild).toBe(icon ?? element);
  if (icon) expect(icon.getAttribute('aria-hidden')).toBe('true');
});

it('tells developers of former names and missing files', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  expect(await CoreIcons.getFontAwesomeIconFileName('times')).toEqual({ fileName: 'xmark' });
  expect(log).toHaveBeenLastCalledWith('CoreIcons: Icon times is an alias of xmark, please use the new name.');

  await CoreIcons.validateIcon('xmark', CoreIcons.getIconSrc('font-awesome', 'solid', 'xmark'));
  // The one call is still that for the alias, so a file that exists logs nothing.
  expect(log).toHaveBeenCalledOnce();
  await CoreIcons.validateIcon('nothing', CoreIcons.getIconSrc('font-awesome', 'solid', 'nothing'));
  expect(log).toHaveBeenLastCalledWith('CoreIcons: Icon nothing not found');
});

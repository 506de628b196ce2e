/*
 * Feeds small pieces of HTML, CSS and sizes to helpers behind CoreDomUtils and compares what comes
 * back, then tries helpers that wait for, focus or mark elements. The HTML tests work on elements
 * outside the page. The focus and mode tests change the shared document, so they take their
 * element or class away again for the tests that follow.
 */
import { describe, expect, it, vi } from 'vitest';
import { CoreDomUtils } from '@/core/services/dom-utils';

describe('HTML', () => {
  it('is parsed without loading or running anything', async () => {
    const failed = vi.fn();
    // An inline handler looks its names up on the window, so the mock has to be there to be called
    // at all.
    Object.assign(window, { failed });
    const element = CoreDomUtils.convertToElement('<img src="/no-such-image.png" onerror="failed()"><p>a</p>');
    // Loading and its error event come later than parsing. Without this pause, the checks below
    // would pass even if the image were requested.
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(element.children).toHaveLength(2);
    expect(failed).not.toHaveBeenCalled();
    expect(performance.getEntriesByType('resource').filter(({ name }) => name.includes('no-such-image'))).toEqual([]);
  });

  it('loses the first match, or all of them', () => {
    expect(CoreDomUtils.removeElementFromHtml('<i>1</i><i>2</i>a', 'i')).toBe('<i>2</i>a');
    expect(CoreDomUtils.removeElementFromHtml('<i>1</i><i>2</i>a', 'i', true)).toBe('a');
  });

  it('gets other classes, only where the whole name is meant', () => {
    // The longer name comes first, so a pattern that ignored word ends would change btn-wide
    // instead of btn.
    const element = CoreDomUtils.convertToElement('<a class="btn-wide btn">b</a>');
    CoreDomUtils.replaceClassesInElement(element, { btn: 'button small' });
    expect(element.innerHTML).toBe('<a class="btn-wide button small">b</a>');
  });

  it('loses attributes without a name', () => {
    // After the closed id, the parser reads two more attributes, named " and '". Both names
    // consist of forbidden characters alone, so they go and id stays.
    expect(CoreDomUtils.fixHtml('<p id="a"" \'">b</p>')).toBe('<p id="a">b</p>');
    // such fields replace methods of their form
    const fields = '<input name="getAttributeNames"><input name="removeAttribute">';
    expect(CoreDomUtils.fixHtml(`<form " id="a">${fields}</form>`)).toBe(`<form id="a">${fields}</form>`);
  });

  it('gets its online addresses back', () => {
    const onLink = vi.fn();
    const html =
      '<img src="file%20a.png?token=1"><video poster="p.png?x"></video><a href="b.pdf?forcedownload=1">b</a><img src="c.png">';
    // Sources and links are looked up decoded and without parameters: file%20a.png?token=1 becomes
    // "file a.png". A poster keeps its parameters, so "p.png?x" must win over "p.png". There is no
    // key for c.png, which stays as it is.
    const originals = {
      'file a.png': 'https://s/a',
      'p.png': 'https://s/none',
      'p.png?x': 'https://s/p',
      'b.pdf': 'https://s/b',
    };
    expect(CoreDomUtils.restoreSourcesInHtml(html, originals, onLink)).toBe(
      '<img src="https://s/a"><video poster="https://s/p"></video><a href="https://s/b">b</a><img src="c.png">',
    );
    expect(onLink).toHaveBeenCalledWith(expect.any(HTMLAnchorElement), 'https://s/b');
  });

  it('names the addresses of its styles', () => {
    // Covers embedded data, which is skipped, capital letters, a bracket inside quotes, which must
    // not end the address, and an empty url(), which is dropped.
    const css =
      'a { background: url("data:image/png;base64,AA//") } b { src: URL( \'f (1).woff\' ), url(g.woff) } c { src: url() }';
    expect(CoreDomUtils.extractUrlsFromCSS(css)).toEqual(['f (1).woff', 'g.woff']);
  });

  it.each([
    [12, '12px'],
    ['12', '12px'],
    ['50%', '50%'],
    ['auto', 'auto'],
    ['abc', ''],
  ])('takes %s as the size "%s"', (size, result) => {
    expect(CoreDomUtils.formatPixelsSize(size)).toBe(result);
  });
});

describe('elements', () => {
  it('are waited for', async () => {
    // The first search finds nothing, so this succeeds only if the function is asked again.
    const find = vi.fn().mockReturnValueOnce(null).mockReturnValue(document.body);
    expect(await CoreDomUtils.waitElementToExist(find, 3, 1)).toBe(document.body);
    await expect(CoreDomUtils.waitElementToExist(() => null, 2, 1)).rejects.toThrow('Element not found');
  });

  it('tell when their images are there', async () => {
    const element = document.createElement('div');
    expect(await CoreDomUtils.waitForImages(element)).toBe(false);
    // The second image is embedded and needs no server. The wait has to end for the first one,
    // too.
    element.innerHTML = '<img src="/no-image"><img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=">';
    expect(await CoreDomUtils.waitForImages(element)).toBe(true);
  });

  it('get the focus, unless they cannot have it', async () => {
    const input = document.createElement('input');
    document.body.append(input);
    await CoreDomUtils.focusElement(input);
    expect(document.activeElement).toBe(input);
    input.remove();
    await expect(CoreDomUtils.focusElement(null as unknown as HTMLElement)).rejects.toThrow(
      'Element to focus cannot be focused',
    );
  });
});

it('switches modes of the document', () => {
  CoreDomUtils.toggleModeClass('test-mode', true, { includeLegacy: true });
  expect([CoreDomUtils.hasModeClass('test-mode'), document.body.classList.contains('test-mode')]).toEqual([true, true]);
  CoreDomUtils.toggleModeClass('test-mode', false, { includeLegacy: true });
  expect([CoreDomUtils.hasModeClass('test-mode'), document.body.classList.contains('test-mode')]).toEqual([
    false,
    false,
  ]);
});

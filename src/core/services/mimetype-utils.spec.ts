/*
 * Checks how names, addresses, MIME types and groups lead to one another, and what the user sees
 * of them: descriptions, icons and HTML. The expected values rest on the real type tables and
 * English texts, so a change there can fail these tests.
 */
import { expect, it } from 'vitest';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';

// A dot counts only with a character other than a slash before it and nothing but word characters
// or hyphens after it. For addresses, the host, query and fragment are left out first, so
// "x.php?id=1.pdf" gives "php".
it.each([
  ['a.PDF', 'pdf'],
  ['dir.x/name', undefined],
  ['name', undefined],
  ['.hidden', undefined],
  ['notes v2. final', undefined],
  ['C#.txt', 'txt'],
  ['https://s.example', undefined],
  ['https://s.example/a/b.tar.gz?x=y.png#z.jpg', 'gz'],
  ['https://s.example/mod/x.php?id=1.pdf', 'php'],
])('finds the extension of %s', (name, extension) => expect(CoreMimetypeUtils.getFileExtension(name)).toBe(extension));

it('goes from extensions to types and back', () => {
  expect([
    CoreMimetypeUtils.getMimeType('.mp3'),
    CoreMimetypeUtils.getMimeType('mp3'),
    CoreMimetypeUtils.getMimeType('sb9'),
  ]).toEqual(['audio/mpeg', 'audio/mpeg', undefined]);
  expect(CoreMimetypeUtils.getExtension('text/html; charset=utf-8')).toBe('html');
  // The address decides only between extensions of the type itself: "htm" is one for HTML, "pdf"
  // isn't, so the first in the list is used.
  expect(CoreMimetypeUtils.getExtension('text/html', 'https://s.example/x.htm')).toBe('htm');
  expect(CoreMimetypeUtils.getExtension('text/html', 'https://s.example/x.pdf')).toBe('html');
  expect([CoreMimetypeUtils.removeExtension('a.b.txt'), CoreMimetypeUtils.removeExtension('a.b/c')]).toEqual([
    'a.b',
    'a.b/c',
  ]);
});

it('knows groups', () => {
  expect(CoreMimetypeUtils.getGroupMimeInfo('web_image', 'mimetypes')).toContain('image/png');
  expect(CoreMimetypeUtils.getGroupMimeInfo('image', 'extensions')).toContain('heic');
  // An unknown group gives undefined, not an empty list.
  expect(CoreMimetypeUtils.getGroupMimeInfo('sb9', 'extensions')).toBeUndefined();
  expect(CoreMimetypeUtils.isExtensionInGroup('MP4', ['web_audio', 'web_video'])).toBe(true);
  expect(CoreMimetypeUtils.isExtensionInGroup(undefined, ['image'])).toBe(false);
  expect([
    CoreMimetypeUtils.getTranslatedGroupName('web_image'),
    CoreMimetypeUtils.getTranslatedGroupName('x'),
  ]).toEqual(['Image files for web pages', 'x']);
});

// A known MIME type wins over the file name, so "a.docx" sent as "video/mp4" is a video. For
// unknown types the part before the slash is tried: "image" is a kind, "application" isn't.
it.each([
  ['application/pdf', 'PDF document'],
  [{ filename: 'a.docx' }, 'Document (DOCX)'],
  [{ filename: 'a.docx', mimetype: 'video/mp4' }, 'Video'],
  ['image/x-new', 'Image'],
  ['application/x-new', 'File'],
])('describes %j', (type, text) => expect(CoreMimetypeUtils.getMimetypeDescription(type)).toBe(text));

it('has an icon for every file', () => {
  const unknown = CoreMimetypeUtils.getFileIconForType('unknown');
  expect([CoreMimetypeUtils.getFileIcon('x'), CoreMimetypeUtils.getMimetypeIcon('a/b')]).toEqual([unknown, unknown]);
  expect(CoreMimetypeUtils.getFileIcon('https://s.example/x.htm')).toBe(CoreMimetypeUtils.getFileIconForType('html'));
  expect(CoreMimetypeUtils.getFolderIcon()).not.toBe(unknown);
});

it('shows media in pages', () => {
  // Ends in ".png" to be shown as an image, while its quotes and brackets would end the attribute
  // if they weren't escaped.
  const name = '"><script>.png';
  expect(CoreMimetypeUtils.getEmbeddedHtml({ filename: name, fileurl: 'https://s.example/?a="b' })).toBe(
    '<img src="https://s.example/?a=&quot;b" alt="&quot;&gt;&lt;script&gt;.png">',
  );
  // The given source replaces the address in the record, which this file doesn't even have.
  expect(CoreMimetypeUtils.getEmbeddedHtml({ filename: 'a.mp4' }, '/_local/x')).toContain(
    '<video controls playsinline src="/_local/x"',
  );
  expect(CoreMimetypeUtils.getEmbeddedHtml({ filename: 'a.docx', fileurl: 'x' })).toBe('');
});

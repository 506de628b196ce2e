/*
 * Compares the whole HTML that `cleanPasted` returns, so another order of attributes also fails a
 * test. The rows of the table lose no picture, and the last test covers the flag for lost ones.
 */
import { expect, it } from 'vitest';
import { localUrls } from '@/device';
import { cleanPasted } from './pasted-html';

// A row has a name, the pasted HTML and what is left of it. In the second, the `b` of normal
// weight is unwrapped, the `div` with text becomes a `p`, and the empty one leaves only its `br`.
it.each([
  [
    'colours and sizes',
    '<h2 style="color:red" class="x">Title</h2><p><font size="7">Big</font> <span style="font-weight:700">bold</span></p>',
    '<h2>Title</h2><p>Big <strong>bold</strong></p>',
  ],
  [
    'the wrapper of a word processor',
    '<b style="font-weight:normal"><div>One</div><div><br></div></b>',
    '<p>One</p><br>',
  ],
  [
    'lists, links and tables',
    '<ul class="a"><li><a href="https://a.example/" target="_blank" onclick="x()">A</a></li></ul><table border="1"><tbody><tr><td colspan="2" width="9">1</td></tr></tbody></table>',
    '<ul><li><a href="https://a.example/">A</a></li></ul><table><tbody><tr><td colspan="2">1</td></tr></tbody></table>',
  ],
  [
    'what runs',
    '<style>p{}</style><script>x()</script><p>Text <a href="javascript:x()">here</a><iframe src="https://b.example"></iframe></p>',
    '<p>Text here</p>',
  ],
  [
    'what lets the reader of another text open its files',
    '<p><a href="https://a.example/webservice/pluginfile.php/5/b.pdf?token=123&amp;x=1">B</a><img src="https://a.example/tokenpluginfile.php/456/5/c.png"></p>',
    '<p><a href="https://a.example/pluginfile.php/5/b.pdf?x=1">B</a><img src="https://a.example/pluginfile.php/5/c.png"></p>',
  ],
])('keeps the meaning and drops the rest: %s', (_, pasted, kept) =>
  expect(cleanPasted(pasted)).toEqual({ html: kept, hasLostPictures: false }),
);

it('tells of pictures that would make the text as large as they are, or that only this device has', () => {
  // The third address closes the quote of `src` itself, so its picture also gets a `width`, which
  // is dropped, and an `alt`, which is kept.
  const pictures = [
    'data:image/png;base64,AAAA',
    localUrls.toUrl('a.png'),
    'https://a.example/b.png" width="9" alt="b',
  ];
  const picture = `<p>a${pictures.map((src) => `<img src="${src}">`).join('')}</p>`;
  expect(cleanPasted(picture)).toEqual({
    html: '<p>a<img src="https://a.example/b.png" alt="b"></p>',
    hasLostPictures: true,
  });
});

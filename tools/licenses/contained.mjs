/**
 * Works by others that are contained in packages. The lock file doesn't list them.
 *
 * @type {Record<string, { name: string, license: string, publisher: string, url: string, text: string }[]>} The texts
 * are files of the package, or else of this folder.
 */
export const CONTAINED = {
  'h5p-standalone': [
    {
      name: 'H5P core',
      license: 'GPL-3.0 (as far as known)',
      publisher: 'H5P Group',
      url: 'https://github.com/h5p/h5p-php-library',
      text: 'h5p-core.txt',
    },
    {
      name: 'jQuery 3.5.1',
      license: 'MIT',
      publisher: 'JS Foundation',
      url: 'https://github.com/jquery/jquery',
      text: 'jquery.txt',
    },
    {
      name: 'Inter',
      license: 'OFL-1.1',
      publisher: 'The Inter Project Authors',
      url: 'https://github.com/rsms/inter',
      text: 'dist/fonts/inter/LICENSE.txt',
    },
    {
      name: 'Open Sans',
      license: 'OFL-1.1',
      publisher: 'The Open Sans Project Authors',
      url: 'https://github.com/googlefonts/opensans',
      text: 'dist/fonts/open-sans/OFL.txt',
    },
  ],
  ogv: [
    {
      name: 'dav1d',
      license: 'BSD-2-Clause',
      publisher: 'VideoLAN',
      url: 'https://code.videolan.org/videolan/dav1d',
      text: 'dist/COPYING-dav1d.txt',
    },
    {
      name: 'libogg',
      license: 'BSD-3-Clause',
      publisher: 'Xiph.Org Foundation',
      url: 'https://xiph.org/ogg',
      text: 'dist/COPYING-ogg.txt',
    },
    {
      name: 'libopus',
      license: 'BSD-3-Clause',
      publisher: 'Xiph.Org Foundation',
      url: 'https://opus-codec.org',
      text: 'dist/COPYING-opus.txt',
    },
    {
      name: 'libtheora',
      license: 'BSD-3-Clause',
      publisher: 'Xiph.Org Foundation',
      url: 'https://theora.org',
      text: 'dist/COPYING-theora.txt',
    },
    {
      name: 'libvorbis',
      license: 'BSD-3-Clause',
      publisher: 'Xiph.Org Foundation',
      url: 'https://xiph.org/vorbis',
      text: 'dist/COPYING-vorbis.txt',
    },
    {
      name: 'libvpx',
      license: 'BSD-3-Clause',
      publisher: 'The WebM Project',
      url: 'https://www.webmproject.org',
      text: 'dist/LICENSE-vpx.txt',
    },
    {
      name: 'nestegg',
      license: 'ISC',
      publisher: 'Mozilla Foundation',
      url: 'https://github.com/mozilla/nestegg',
      text: 'dist/LICENSE-nestegg.txt',
    },
  ],
};

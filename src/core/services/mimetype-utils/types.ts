/** The kind of a file, which decides its icon. */
export type FileKind =
  | 'archive'
  | 'audio'
  | 'book'
  | 'code'
  | 'database'
  | 'document'
  | 'h5p'
  | 'html'
  | 'image'
  | 'pdf'
  | 'presentation'
  | 'spreadsheet'
  | 'subtitles'
  | 'text'
  | 'unknown'
  | 'video';

/**
 * One row of TABLE in the form that can be searched. The relation runs both ways: a type may have
 * several extensions, and an extension may occur in several entries, as "zip" does under
 * application/zip and application/x-zip-compressed. A search by extension therefore has to go
 * through FILE_TYPES in order and stop at the first match, while a search by type finds at most
 * one entry.
 */
export interface FileType {
  /**
   * Written exactly as in TABLE, where a few names contain capitals, such as the "macroEnabled"
   * types of Word, Excel and PowerPoint. A string that was put into lower case before doesn't
   * equal those. Other names for the same format, for example audio/wav and audio/x-wav, are
   * entries of their own, so comparing two types doesn't tell whether the formats differ.
   */
  mimetype: string;
  /** The extensions, with the most common one first. */
  extensions: string[];
  /**
   * Selects the row of SIGNS for the icon, and is what a group in FILE_GROUPS refers to when its
   * value is a string and not a list. The value "unknown" doesn't mean that the type isn't listed:
   * programs, disk images and fonts have entries with that kind. A new kind also needs a sign, or
   * the Record in icons.ts no longer compiles.
   */
  kind: FileKind;
}

/**
 * Each type with its extensions and its kind. If several types have the same extension, it belongs to the first one.
 */
const TABLE: [mimetype: string, extensions: string, kind: FileKind][] = [
  ['image/jpeg', 'jpg jpeg jpe jfif', 'image'],
  ['image/png', 'png', 'image'],
  ['image/gif', 'gif', 'image'],
  ['image/webp', 'webp', 'image'],
  ['image/svg+xml', 'svg svgz', 'image'],
  ['image/avif', 'avif', 'image'],
  ['image/bmp', 'bmp', 'image'],
  ['image/vnd.microsoft.icon', 'ico', 'image'],
  ['image/x-icon', 'ico', 'image'],
  ['image/tiff', 'tif tiff', 'image'],
  ['image/heic', 'heic', 'image'],
  ['image/heif', 'heif', 'image'],
  ['image/vnd.adobe.photoshop', 'psd', 'image'],
  ['image/x-xcf', 'xcf', 'image'],

  ['audio/mpeg', 'mp3 mpga', 'audio'],
  ['audio/mp3', 'mp3', 'audio'],
  ['audio/mp4', 'm4a m4b', 'audio'],
  ['audio/x-m4a', 'm4a', 'audio'],
  ['audio/aac', 'aac', 'audio'],
  ['audio/ogg', 'ogg oga opus', 'audio'],
  ['audio/wav', 'wav', 'audio'],
  ['audio/x-wav', 'wav', 'audio'],
  ['audio/webm', 'weba webm', 'audio'],
  ['audio/flac', 'flac', 'audio'],
  ['audio/amr', 'amr', 'audio'],
  ['audio/3gpp', '3ga', 'audio'],
  ['audio/x-aiff', 'aif aiff aifc', 'audio'],
  ['audio/x-ms-wma', 'wma', 'audio'],
  ['audio/midi', 'mid midi', 'audio'],
  ['audio/x-caf', 'caf', 'audio'],

  ['video/mp4', 'mp4 m4v', 'video'],
  ['video/x-m4v', 'm4v', 'video'],
  ['video/webm', 'webm', 'video'],
  ['video/ogg', 'ogv', 'video'],
  ['video/quicktime', 'mov qt', 'video'],
  ['video/3gpp', '3gp', 'video'],
  ['video/3gpp2', '3g2', 'video'],
  ['video/mpeg', 'mpeg mpg mpe m1v m2v', 'video'],
  ['video/x-msvideo', 'avi', 'video'],
  ['video/x-ms-wmv', 'wmv', 'video'],
  ['video/x-matroska', 'mkv', 'video'],
  ['video/x-flv', 'flv f4v', 'video'],
  ['video/mp2t', 'ts m2ts', 'video'],
  ['application/x-mpegurl', 'm3u8', 'video'],
  ['application/dash+xml', 'mpd', 'video'],

  ['text/vtt', 'vtt', 'subtitles'],
  ['application/x-subrip', 'srt', 'subtitles'],

  ['application/pdf', 'pdf', 'pdf'],
  ['application/epub+zip', 'epub', 'book'],
  ['application/x-mobipocket-ebook', 'mobi', 'book'],

  ['application/vnd.openxmlformats-officedocument.wordprocessingml.document', 'docx', 'document'],
  ['application/vnd.openxmlformats-officedocument.wordprocessingml.template', 'dotx', 'document'],
  ['application/vnd.ms-word.document.macroEnabled.12', 'docm', 'document'],
  ['application/msword', 'doc dot', 'document'],
  ['application/vnd.oasis.opendocument.text', 'odt', 'document'],
  ['application/vnd.oasis.opendocument.text-template', 'ott', 'document'],
  ['application/rtf', 'rtf', 'document'],
  ['text/rtf', 'rtf', 'document'],
  ['application/vnd.apple.pages', 'pages', 'document'],
  ['application/vnd.google-apps.document', 'gdoc', 'document'],

  ['application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', 'xlsx', 'spreadsheet'],
  ['application/vnd.openxmlformats-officedocument.spreadsheetml.template', 'xltx', 'spreadsheet'],
  ['application/vnd.ms-excel.sheet.macroEnabled.12', 'xlsm', 'spreadsheet'],
  ['application/vnd.ms-excel', 'xls xlt', 'spreadsheet'],
  ['application/vnd.oasis.opendocument.spreadsheet', 'ods', 'spreadsheet'],
  ['text/csv', 'csv', 'spreadsheet'],
  ['text/tab-separated-values', 'tsv', 'spreadsheet'],
  ['application/vnd.apple.numbers', 'numbers', 'spreadsheet'],
  ['application/vnd.google-apps.spreadsheet', 'gsheet', 'spreadsheet'],

  ['application/vnd.openxmlformats-officedocument.presentationml.presentation', 'pptx', 'presentation'],
  ['application/vnd.openxmlformats-officedocument.presentationml.slideshow', 'ppsx', 'presentation'],
  ['application/vnd.ms-powerpoint.presentation.macroEnabled.12', 'pptm', 'presentation'],
  ['application/vnd.ms-powerpoint', 'ppt pps pot', 'presentation'],
  ['application/vnd.oasis.opendocument.presentation', 'odp', 'presentation'],
  ['application/vnd.apple.keynote', 'key keynote', 'presentation'],
  ['application/vnd.google-apps.presentation', 'gslides', 'presentation'],

  ['text/plain', 'txt text log', 'text'],
  ['text/markdown', 'md markdown', 'text'],
  ['text/calendar', 'ics', 'text'],
  ['text/vcard', 'vcf', 'text'],

  ['text/html', 'html htm xhtml', 'html'],
  ['application/xhtml+xml', 'xhtml', 'html'],
  ['text/css', 'css', 'code'],
  ['text/javascript', 'js mjs', 'code'],
  ['application/javascript', 'js', 'code'],
  ['application/json', 'json', 'code'],
  ['application/xml', 'xml xsl xsd', 'code'],
  ['text/xml', 'xml', 'code'],
  ['application/x-httpd-php', 'php', 'code'],
  ['text/x-python', 'py', 'code'],
  ['text/x-java-source', 'java', 'code'],
  ['text/x-c', 'c h cc cpp hpp', 'code'],
  ['text/x-csharp', 'cs', 'code'],
  ['application/x-sh', 'sh', 'code'],
  ['application/x-tex', 'tex', 'code'],
  ['application/x-ipynb+json', 'ipynb', 'code'],

  ['application/sql', 'sql', 'database'],
  ['application/vnd.ms-access', 'mdb accdb', 'database'],
  ['application/vnd.oasis.opendocument.database', 'odb', 'database'],

  ['application/zip', 'zip', 'archive'],
  ['application/x-zip-compressed', 'zip', 'archive'],
  ['application/x-tar', 'tar', 'archive'],
  ['application/g-zip', 'gz tgz gzip', 'archive'],
  ['application/gzip', 'gz tgz gzip', 'archive'],
  ['application/x-7z-compressed', '7z', 'archive'],
  ['application/vnd.rar', 'rar', 'archive'],
  ['application/x-rar-compressed', 'rar', 'archive'],
  ['application/x-bzip2', 'bz2', 'archive'],

  ['application/zip.h5p', 'h5p', 'h5p'],

  // These types are listed so that people can't hand them in by mistake, as types that aren't listed count as accepted.
  ['application/vnd.microsoft.portable-executable', 'exe dll scr', 'unknown'],
  ['application/x-msi', 'msi', 'unknown'],
  ['application/x-bat', 'bat cmd', 'unknown'],
  ['application/java-archive', 'jar', 'unknown'],
  ['application/vnd.android.package-archive', 'apk aab', 'unknown'],
  ['application/x-apple-diskimage', 'dmg', 'unknown'],
  ['application/x-newton-compatible-pkg', 'pkg', 'unknown'],
  ['application/vnd.debian.binary-package', 'deb', 'unknown'],
  ['application/x-rpm', 'rpm', 'unknown'],
  ['application/x-iso9660-image', 'iso img', 'unknown'],
  ['application/octet-stream', 'bin dat', 'unknown'],
  ['application/x-shockwave-flash', 'swf', 'unknown'],
  ['application/x-bittorrent', 'torrent', 'unknown'],
  ['application/x-ms-shortcut', 'lnk', 'unknown'],
  ['font/ttf', 'ttf', 'unknown'],
  ['font/otf', 'otf', 'unknown'],
  ['font/woff2', 'woff2', 'unknown'],
];

/**
 * Built once, when the module is loaded. The order of the rows and of their extensions is kept,
 * and both matter: "mp3" is found under audio/mpeg before audio/mp3, and 'jpg jpeg jpe jfif'
 * becomes four strings with "jpg" in front. The split expects exactly one space between
 * extensions, as two would produce an empty one. Only the outer array is readonly; the entries and
 * their extension lists are shared by all importers.
 */
export const FILE_TYPES: readonly FileType[] = TABLE.map(([mimetype, extensions, kind]) => ({
  mimetype,
  extensions: extensions.split(' '),
  kind,
}));

/**
 * A narrower choice than the kind "audio": amr, wma, mid, aiff and caf have that kind but aren't
 * in this list, so they match the group "audio" and not "web_audio". The extensions are written
 * without a dot, as in TABLE. The groups html_audio and web_audio hold this same array, so
 * changing it in place changes both.
 */
const WEB_AUDIO = ['mp3', 'm4a', 'aac', 'ogg', 'oga', 'opus', 'wav', 'weba', 'flac'];
/**
 * Names single extensions and not types, so relatives aren't included by themselves: "mov" is
 * here, but "qt", which shares its row in TABLE, is not. In the same way "mkv" belongs to the
 * group "video" through its kind, but not to web_video or html_video, which both use this array.
 * It has to stand before FILE_GROUPS, which reads it while the module is loaded.
 */
const WEB_VIDEO = ['mp4', 'm4v', 'webm', 'ogv', 'mov'];

/** Groups that a site may use in place of single types. They contain all files of a kind, or the listed extensions. */
export const FILE_GROUPS: Record<string, FileKind | string[]> = {
  archive: 'archive',
  audio: 'audio',
  document: ['docx', 'doc', 'odt', 'rtf', 'pdf', 'epub', 'gdoc', 'pages', 'dotx', 'docm', 'ott'],
  image: 'image',
  presentation: 'presentation',
  spreadsheet: 'spreadsheet',
  video: 'video',
  html_audio: WEB_AUDIO,
  html_track: ['vtt'],
  html_video: WEB_VIDEO,
  optimised_image: ['jpg', 'jpeg', 'jpe', 'png', 'gif'],
  web_audio: WEB_AUDIO,
  web_file: ['html', 'htm', 'xhtml', 'css', 'js', 'xml'],
  web_image: ['jpg', 'jpeg', 'jpe', 'png', 'gif', 'svg', 'svgz', 'webp', 'avif'],
  web_video: WEB_VIDEO,
};

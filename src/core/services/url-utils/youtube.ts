const HOSTS = /^(?:(?:www|m|music)\.)?youtube(?:-nocookie)?\.com$/;

/** Converts "1h2m3s", or a number of seconds, to seconds. */
function startOf(text: string | null): number {
  const [, hours, minutes, seconds] = /^(?:(\d+)h)?(?:(\d+)m)?(?:(\d+)s?)?$/.exec(text ?? '') ?? [];
  return Number(hours ?? 0) * 3600 + Number(minutes ?? 0) * 60 + Number(seconds ?? 0);
}

/** The address with which a page can show a YouTube video or playlist. Undefined for any other address. */
export function youtubeEmbedUrl(address: string): string | undefined {
  const absolute = address.startsWith('//') ? `https:${address}` : address;
  if (!URL.canParse(absolute)) return undefined;

  const { hostname, pathname, searchParams } = new URL(absolute);
  const isShort = hostname === 'youtu.be';
  if (!isShort && !HOSTS.test(hostname)) return undefined;

  const [, kind, id] = /^\/(?:(embed|v|shorts|live)\/)?([\w-]+)/.exec(pathname) ?? [];
  const video = isShort || kind ? id : searchParams.get('v');
  const list = searchParams.get('list');
  const start = startOf(searchParams.get('start') ?? searchParams.get('t'));
  const params = new URLSearchParams({ ...(list && { list }), ...(start && { start: String(start) }) });

  if (video && /^[\w-]+$/.test(video))
    return `https://www.youtube.com/embed/${video}${params.size ? `?${params}` : ''}`;
  return list ? `https://www.youtube.com/embed/videoseries?${params}` : undefined;
}

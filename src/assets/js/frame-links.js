// Runs in stored pages, and in every frame of the iOS web view. Tells the app which windows and links the page wants to open.
(() => {
  if (window === window.top || window.kestroWatchesLinks) return;
  Object.defineProperty(window, 'kestroWatchesLinks', { value: true });
  const app = window.kestroFramePage ?? window.top; // what holds a stored page passes its messages on
  const tell = (message) => app.postMessage({ environment: 'kestroapp', context: 'iframe', ...message }, '*');

  /** Whether a page belongs to a learning package that has yet to begin: some start in a window of their own, where they would find nobody. */
  const isStart = ({ origin, pathname }) => window.kestroFramePage?.API?.initialized === false && origin === location.origin && /\.x?html?$/i.test(pathname);
  window.open = (url, name) => {
    const show = (address) => {
      const target = new URL(address, document.baseURI);
      if (name === '_self' || isStart(target)) location.assign(target);
      else tell({ action: 'window_open', url: target.href, name });
    };
    if (url && url !== 'about:blank') show(url);
    const ignore = () => undefined; // pages want to do more with their window than to fill it
    const place = { assign: show, replace: show, get href() { return ''; }, set href(address) { show(address); } };
    return {
      closed: false, focus: ignore, close: ignore, moveTo: ignore, resizeTo: ignore,
      get location() { return place; }, set location(address) { show(address); },
    };
  };

  /** Whether a stored page would make place for one of the web, which many sites refuse to be. */
  const leavesDevice = ({ origin, protocol }) => location.pathname.startsWith('/_local/') && origin !== location.origin && /^(https?|mailto|tel|sms):$/.test(protocol);

  window.addEventListener('click', (event) => {
    const link = !event.defaultPrevented && event.target.closest?.('a[href]');
    if (!link || (!link.target || link.target === '_self') && !leavesDevice(link)) return; // the frame can do that itself
    event.preventDefault();
    if (isStart(link)) return location.assign(link.href);
    tell({ action: 'link_clicked', link: { href: link.href, target: link.target, originalHref: link.getAttribute('href') } });
  });
})();

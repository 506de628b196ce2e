// Runs in stored pages, and in every frame of the iOS web view. Tells the app which windows and links the page wants to open.
(() => {
  if (window === window.top || window.kestroWatchesLinks) return;
  Object.defineProperty(window, 'kestroWatchesLinks', { value: true });
  const app = window.kestroFramePage ?? window.top; // what holds a stored page passes its messages on
  const tell = (message) => app.postMessage({ environment: 'kestroapp', context: 'iframe', ...message }, '*');

  window.open = (url, name) => {
    if (name === '_self') location.assign(url);
    else tell({ action: 'window_open', url: new URL(url, document.baseURI).href, name });
    return null;
  };

  /** Whether a stored page would make place for one of the web, which many sites refuse to be. */
  const leavesDevice = ({ origin, protocol }) => location.pathname.startsWith('/_local/') && origin !== location.origin && /^(https?|mailto|tel|sms):$/.test(protocol);

  window.addEventListener('click', (event) => {
    const link = !event.defaultPrevented && event.target.closest?.('a[href]');
    if (!link || (!link.target || link.target === '_self') && !leavesDevice(link)) return; // the frame can do that itself
    event.preventDefault();
    tell({ action: 'link_clicked', link: { href: link.href, target: link.target, originalHref: link.getAttribute('href') } });
  });
})();

// Runs in every frame of the iOS web view, and tells the app which windows and links the frame wants to open.
(() => {
  if (window === window.top) return;
  const tell = (message) => window.top.postMessage({ environment: 'kestroapp', context: 'iframe', ...message }, '*');

  window.open = (url, name) => {
    if (name === '_self') location.assign(url);
    else tell({ action: 'window_open', url: new URL(url, document.baseURI).href, name });
    return null;
  };

  window.addEventListener('click', (event) => {
    const link = !event.defaultPrevented && event.target.closest?.('a[href]');
    if (!link || !link.target || link.target === '_self') return; // the frame can do that itself
    event.preventDefault();
    tell({ action: 'link_clicked', link: { href: link.href, target: link.target, originalHref: link.getAttribute('href') } });
  });
})();

// Old browsers must understand this script. Of all that the app needs, these two are what browsers learned last.
if (!window.AbortSignal || !AbortSignal.any || !URL.canParse) document.getElementById('old-browser').hidden = false;

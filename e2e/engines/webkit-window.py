#!/usr/bin/python3
"""The window that the driver of WebKit opens. Its own would be private, where a page can store nothing."""
import os
import gi
gi.require_version('Gtk', '3.0')
gi.require_version('WebKit2', '4.1')
from gi.repository import Gtk, WebKit2

USER_AGENT = ('Mozilla/5.0 (iPhone; CPU iPhone OS 18_6 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) '
              'Version/26.0 Mobile/15E148 Safari/604.1')
# Safari has them, and this build leaves them off.
FEATURES = {
    'FileSystem', 'AccessHandle', 'FileSystemWritableStream', 'StorageAPI', 'StorageAPIEstimate', 'ScreenOrientationAPI',
}

home = os.environ['HOME']
data = WebKit2.WebsiteDataManager(base_data_directory=home + '/data', base_cache_directory=home + '/cache')
context = WebKit2.WebContext.new_with_website_data_manager(data)
context.set_automation_allowed(True)
settings = WebKit2.Settings(user_agent=USER_AGENT, enable_write_console_messages_to_stdout=True)
features = WebKit2.Settings.get_all_features()
for feature in (features.get(i) for i in range(features.get_length())):
    if feature.get_identifier() in FEATURES:
        settings.set_feature_enabled(feature, True)


def open_window(opener=None):
    if opener:
        view = WebKit2.WebView(related_view=opener, settings=settings)
    else:
        view = WebKit2.WebView(web_context=context, settings=settings, is_controlled_by_automation=True)
    view.connect('create', lambda this, action: open_window(this))
    window = Gtk.Window(decorated=False, default_width=412, default_height=840)
    window.add(view)
    window.show_all()
    return view


def begin(context, session):
    session.connect('create-web-view', lambda session: open_window())


context.connect('automation-started', begin)
Gtk.main()

import WebKit from 'gi://WebKit2?version=4.1';

/** Features have no names of their own in the interface: they are found in a list, which grows with each version. */
export function turnOff(settings: WebKit.Settings, feature: string): void {
  const features = WebKit.Settings.get_all_features();
  for (let at = 0; at < features.get_length(); at++)
    if (features.get(at).get_identifier() === feature) settings.set_feature_enabled(features.get(at), false);
}

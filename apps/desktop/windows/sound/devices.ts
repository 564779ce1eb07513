/** Microphones and speakers, by the sound server's own names. */
import GLib from 'gi://GLib';
import Gst from 'gi://Gst?version=1.0';
import type { SoundDevice, SoundReport } from '../../protocol/sound-process';

export const tell = (report: SoundReport): void => print(JSON.stringify(report));
export const loop = new GLib.MainLoop(null, false);

export function fail(reason: NonNullable<SoundReport['failure']>['reason'], detail?: string): void {
  tell({ failure: { reason, ...(detail && { detail }) } });
  loop.quit();
}

Gst.init(null);
const provider = Gst.DeviceProviderFactory.get_by_name('pulsedeviceprovider');
provider?.start();

export const devices: SoundDevice[] = (provider?.get_devices() ?? []).flatMap(device => {
  const properties = device.get_properties();
  const id = idOf(device);
  // What the speakers play is offered as a microphone, too.
  if (!id || properties?.get_string('device.class') === 'monitor') return [];
  const kind = device.get_device_class() === 'Audio/Source' ? 'microphone' : 'speaker';
  const [, isDefault = false] = properties?.get_boolean('is-default') ?? [];
  return [{ id, kind, label: device.get_display_name(), isDefault }];
});

function idOf(device: Gst.Device): string | null | undefined {
  return device.create_element(null)?.device;
}

/** The preferred one, or else the default one. The server's own default may be a speaker's echo, so it is always named. */
export function choose(kind: SoundDevice['kind'], preferred: string | undefined): SoundDevice | undefined {
  const fitting = devices.filter(device => device.kind === kind);
  return (
    fitting.find(({ id }) => id === preferred) ?? fitting.find(({ isDefault }) => isDefault) ?? fitting[0]
  );
}

export function whenRemoved({ id }: SoundDevice, removed: () => void): void {
  const bus = provider?.get_bus();
  bus?.add_signal_watch();
  bus?.connect('message::device-removed', (_: unknown, message: Gst.Message) => {
    if (idOf(message.parse_device_removed()) === id) removed();
  });
}

/** Tells when sound flows for the first time, and why none does any more. */
export function watch(pipeline: Gst.Pipeline, begun = () => {}): void {
  const bus = pipeline.get_bus();
  bus.add_signal_watch();
  let hasBegun = false;
  bus.connect('message::state-changed', (_: unknown, message: Gst.Message) => {
    const [, state] = message.parse_state_changed();
    if (hasBegun || message.src !== pipeline || state !== Gst.State.PLAYING) return;
    hasBegun = true;
    tell({ begun: true });
    begun();
  });
  bus.connect('message::error', (_: unknown, message: Gst.Message) =>
    fail('broken', message.parse_error()[0].message),
  );
  bus.connect('message::eos', () => loop.quit());
}

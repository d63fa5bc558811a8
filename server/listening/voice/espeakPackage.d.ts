declare module '@echogarden/espeak-ng-emscripten' {
  export interface Synthesiser {
    get_samplerate(): number
    /** 0 when there is such a voice. */
    set_voice(name: string): number
    /** Positions in the text count code points from 1; those in the sound are milliseconds. */
    synthesize(
      text: string,
      onSound: (
        samples: Int16Array,
        events: { type: string; text_position: number; audio_position: number }[],
      ) => void,
    ): void
  }
  export default function load(): Promise<{ eSpeakNGWorker: new () => Synthesiser }>
}

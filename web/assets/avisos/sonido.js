// The chime of a new notice.

/** @type {AudioContext | undefined} */
let audio;

/** Phones allow sound only after a touch, and take the leave back whenever the page rests. */
function despertarAudio() {
    try {
        // So that an iPhone sounds with its silent switch on.
        if (navigator.audioSession) navigator.audioSession.type = "playback";
        audio ??= new AudioContext();
        audio.resume().catch(() => {});
        const silencio = new AudioBufferSourceNode(audio, { buffer: audio.createBuffer(1, 1, 22050) });
        silencio.connect(audio.destination);
        silencio.start();
    } catch {
        // Without sound, the notice is still seen.
    }
}

for (const gesto of ["pointerdown", "touchend", "keydown"])
    addEventListener(gesto, despertarAudio, { capture: true, passive: true });

function sonarAviso() {
    if (!audio) return;
    for (const [frequency, retraso] of [
        [880, 0],
        [1320, 0.18],
    ]) {
        const inicio = audio.currentTime + 0.02 + retraso;
        const tono = new OscillatorNode(audio, { type: "sine", frequency });
        const volumen = new GainNode(audio);
        volumen.gain
            .setValueAtTime(0.0001, inicio)
            .exponentialRampToValueAtTime(0.6, inicio + 0.02)
            .exponentialRampToValueAtTime(0.0001, inicio + 0.35);
        tono.connect(volumen).connect(audio.destination);
        tono.start(inicio);
        tono.stop(inicio + 0.4);
    }
}

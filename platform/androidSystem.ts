/**
 * What the app reaches of Android: the system's own classes by their full names, with just the members that are used. Numbers, texts and
 * such objects cross the bridge; bytes only as Base64 text.
 */
export interface AndroidSystem {
  /** Throws when this phone has no such class. */
  load<Name extends keyof AndroidClasses>(name: Name): AndroidClasses[Name];
  audioManager(): AndroidAudioManager;
  notificationManager(): AndroidNotificationManager;
  mainActivity(): AndroidActivity;
  /** The API level of the system. */
  sdkLevel(): number;
  requestPermissions?(names: string[]): Promise<PermissionAnswers>;
}

interface PermissionAnswers {
  granted: string[];
  /** Refused this time. */
  denied: string[];
  /** The system does not ask again. */
  deniedForGood: string[];
}

export interface AndroidClasses {
  'android.app.NotificationChannel': new (id: string, name: string, importance: number) => NotificationChannel;
  'android.content.Intent': new (action: string) => AndroidIntent;
  'android.media.MediaRecorder': new () => AndroidMediaRecorder;
  'android.media.audiofx.AcousticEchoCanceler': AudioEffectClass;
  'android.media.audiofx.AutomaticGainControl': AudioEffectClass;
  'android.media.MediaExtractor': new () => MediaExtractor;
  'android.media.MediaCodec': { createDecoderByType(mimeType: string): MediaCodec };
  'android.media.MediaCodec$BufferInfo': new () => BufferInfo;
  'java.io.File': new (path: string) => JavaFile;
  'java.io.FileOutputStream': new (file: JavaFile) => FileOutputStream;
  'java.util.Base64': {
    getEncoder(): { encode(bytes: ByteBuffer): ByteBuffer };
    getDecoder(): { decode(text: ByteBuffer): ByteBuffer };
  };
  'java.nio.charset.StandardCharsets': { US_ASCII: Charset };
}

// --- Notifications -------------------------------------------------------------------------------------------------

export interface AndroidActivity {
  getPackageName(): string;
  getPackageManager(): { getPackageInfo(name: string, flags: number): { requestedPermissions: string[] | null } };
  /** 0 when it is granted. */
  checkSelfPermission(name: string): number;
  /** Throws when nothing on the phone can show it. */
  startActivity(intent: AndroidIntent): void;
}

export interface AndroidIntent {
  putExtra(name: string, value: string): void;
}

export interface AndroidNotificationManager {
  areNotificationsEnabled(): boolean;
  getNotificationChannel(id: string): NotificationChannel | null;
  createNotificationChannel(channel: NotificationChannel): void;
}

export interface NotificationChannel {
  getId(): string;
  getName(): string;
  /** 0 when the person has switched it off. */
  getImportance(): number;
}

// --- Recording -----------------------------------------------------------------------------------------------------

export interface AndroidMediaRecorder {
  setAudioSource(source: number): void;
  setOutputFormat(format: number): void;
  setAudioEncoder(encoder: number): void;
  setAudioSamplingRate(rate: number): void;
  setAudioChannels(channels: number): void;
  setAudioEncodingBitRate(rate: number): void;
  setOutputFile(path: string): void;
  prepare(): void;
  start(): void;
  /** The file is complete when it returns. */
  stop(): void;
  release(): void;
  /** The largest sample since the last call, 0 to 32768. */
  getMaxAmplitude?(): number;
  setOnErrorListener?(listener: (() => void) | null): void;
  /** `null` until the recording runs. */
  getActiveRecordingConfiguration?(): RecordingConfiguration | null;
}

export interface RecordingConfiguration {
  getClientAudioSessionId(): number;
  getClientEffects?(): { type: { toString(): string } }[];
}

export interface AudioEffectClass {
  isAvailable(): boolean;
  create(sessionId: number): AudioEffect | null;
}

export interface AudioEffect {
  hasControl(): boolean;
  getEnabled(): boolean;
  /** 0 when it was done. */
  setEnabled(enabled: boolean): number;
  release(): void;
}

// --- Decoding ------------------------------------------------------------------------------------------------------

export interface MediaExtractor {
  setDataSource(path: string): void;
  getTrackCount(): number;
  getTrackFormat(track: number): MediaFormat;
  selectTrack(track: number): void;
  /** The number of bytes, or -1 at the end. */
  readSampleData(into: ByteBuffer, offset: number): number;
  getSampleTime(): number;
  advance(): boolean;
  release(): void;
}

export interface MediaFormat {
  containsKey(key: string): boolean;
  getString(key: string): string;
  getInteger(key: string): number;
  getLong(key: string): number;
}

export interface MediaCodec {
  configure(format: MediaFormat, surface: null, crypto: null, flags: number): void;
  start(): void;
  stop(): void;
  release(): void;
  /** The number of a free buffer, or a negative one. */
  dequeueInputBuffer(timeoutUs: number): number;
  getInputBuffer?(buffer: number): ByteBuffer;
  queueInputBuffer(buffer: number, offset: number, size: number, timeUs: number, flags: number): void;
  /** The number of a finished buffer, or a negative one. */
  dequeueOutputBuffer(info: BufferInfo, timeoutUs: number): number;
  getOutputBuffer?(buffer: number): ByteBuffer;
  getOutputFormat(): MediaFormat;
  releaseOutputBuffer(buffer: number, render: boolean): void;
}

export interface BufferInfo {
  offset: number;
  size: number;
  flags: number;
}

// --- Files and bytes -----------------------------------------------------------------------------------------------

export interface JavaFile {
  getAbsolutePath(): string;
  /** Without links and parent folders. */
  getCanonicalPath(): string;
  isFile(): boolean;
  exists(): boolean;
  length(): number;
  lastModified(): number;
  /** `false` when it is already there. */
  createNewFile(): boolean;
  renameTo(file: JavaFile): boolean;
  delete(): boolean;
}

interface FileOutputStream {
  getChannel(): {
    /** How many bytes were written. */
    write(bytes: ByteBuffer): number;
    force(metadata: boolean): void;
  };
  close(): void;
}

/** Bytes on the system's side. */
export interface ByteBuffer {
  clear(): unknown;
  position(at: number): unknown;
  limit(end: number): unknown;
  hasRemaining(): boolean;
}

interface Charset {
  encode(text: string): ByteBuffer;
  decode(bytes: ByteBuffer): { toString(): string };
}

// --- Where sound goes ----------------------------------------------------------------------------------------------

export interface AndroidAudioManager {
  getMode(): number;
  setMode(mode: number): void;
  getDevices?(direction: number): AudioDevice[];
  getCommunicationDevice?(): AudioDevice | null;
  getAvailableCommunicationDevices?(): AudioDevice[];
  setCommunicationDevice?(device: AudioDevice): boolean;
  clearCommunicationDevice?(): void;
  isSpeakerphoneOn?(): boolean;
  setSpeakerphoneOn?(on: boolean): void;
  isWiredHeadsetOn?(): boolean;
  isBluetoothA2dpOn?(): boolean;
  isBluetoothScoOn?(): boolean;
}

export interface AudioDevice {
  getId(): number;
  getType(): number;
}

const TABLE = Int32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit += 1) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value;
});

/** The CRC-32 that gzip uses, of bytes that are written one character each. */
export function crc32(bytes: string): number {
  let value = -1;
  for (let index = 0; index < bytes.length; index += 1)
    value = TABLE[(value ^ bytes.charCodeAt(index)) & 0xff]! ^ (value >>> 8);
  return ~value >>> 0;
}

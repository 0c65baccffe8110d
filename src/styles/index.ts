/*
 * Registers four inlined style sheets as a side effect of being imported, both 'tokens' sheets
 * ahead of base and device.
 */
import { styleSheet } from '../core/styles';
import base from './base.css?inline';
import device from './device.css?inline';
import tokens from './tokens.css?inline';
import typeface from './typeface.css?inline';

styleSheet('vq-typeface', 'tokens', typeface);
styleSheet('vq-layout-tokens', 'tokens', tokens);
styleSheet('vq-base-style', 'base', base);
styleSheet('vq-device-style', 'device', device);

/** Tests in a browser run without a build, which would put these in. */
Object.assign(globalThis, { __APP_VERSION__: '0.0.0', __EDITION__: 'modeler', __DEPLOYMENT__: 'standalone' });

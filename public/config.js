// Where this deployment's services live and which features are on. A deployment writes its own copy.
window.__QUOREL__ = {}
